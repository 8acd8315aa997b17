using OrvelEngine;

// A part of the kite, whose state goes through a view of the kite.
public class Tail : MonoBehaviour
{
    public int length, waves;
    public bool isTangled;

    private void Awake()
    {
        Component[] views = transform.parent.gameObject.GetComponents(typeof(NetworkView));
        ((NetworkView)views[2]).observed = this;
    }

    private void Update()
    {
        if (!transform.parent.networkView.isMine) return;
        length = 5;
        ++waves;
    }

    private void OnSerializeNetworkView(BitStream stream, NetworkMessageInfo info)
    {
        stream.Serialize(ref waves);
        if (isTangled) throw new System.Exception("tangled");
        stream.Serialize(ref length);
    }
}
