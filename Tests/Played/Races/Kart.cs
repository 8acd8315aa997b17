using OrvelEngine;

public class Kart : MonoBehaviour
{
    public bool isPainted;

    // The host paints a new kart at once.
    private void OnNetworkInstantiate(NetworkMessageInfo info)
    {
        if (Network.isServer) networkView.RPC("Paint", RPCMode.AllBuffered);
    }

    [RPC]
    private void Paint() { isPainted = true; }
}
