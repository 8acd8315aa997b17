using OrvelEngine;

// Its owner plays a clip until it has sent a number of events, some of which rewind it, and then a short one
// backwards. All players count the events.
public class Flaps : MonoBehaviour
{
    public int count, foldCount;

    private void Awake()
    {
        animation["Flap"].wrapMode = WrapMode.Loop;
        animation["Fold"].speed = -1;
    }

    private void Start()
    {
        if (networkView.isMine) animation.Play("Flap");
    }

    private void OnFlap()
    {
        ++count;
        if (networkView.isMine && count % 4 == 0) animation.Rewind();
    }

    private void OnFold()
    {
        ++foldCount;
    }

    private void LateUpdate()
    {
        if (!networkView.isMine || count != 15 || !animation.IsPlaying("Flap")) return;
        animation["Fold"].time = animation["Fold"].length;
        animation.Play("Fold");
    }
}
