using OrvelEngine;

// The client: joins at the second attempt, and instantiates a kite.
public class Guest : Companion
{
    public GameObject kite;
    private int port;
    private GameObject ball;
    private GameObject flown;

    protected override string Role { get { return "client"; } }

    protected override void Begin(int port)
    {
        this.port = port;
        Network.Connect("127.0.0.1", port, "thistle");
    }

    private void OnFailedToConnect(NetworkConnectionError error)
    {
        if (!isOn) return;
        // The server may not be running yet.
        if (error == NetworkConnectionError.ConnectionFailed)
        {
            Begin(port);
            return;
        }
        Tell("refused: " + error);
        Network.Connect("127.0.0.1", port, "clover");
    }

    private void OnConnectedToServer()
    {
        Tell("connected as player " + Network.player + ", client: " + Network.isClient);
    }

    protected override void Go()
    {
        if (ball == null && IsAt(GameObject.Find("Ball(Clone)"), 5)
            && Bounces.Of(GameObject.Find("Ball(Clone)")).count == 7) SeeBall();
    }

    private void SeeBall()
    {
        ball = GameObject.Find("Ball(Clone)");
        Bounces bounces = Bounces.Of(ball);
        Tell("the ball of player " + ball.networkView.owner + " is at " + ball.transform.position + " after "
             + bounces.count + " " + bounces.words);
        // It belongs to the server, but any player may pick it up.
        Network.Destroy(GameObject.Find("Coin"));
        GameObject.Find("Tree").networkView.RPC("HearAll", RPCMode.Server, true, -5, 2.5f, "gr\u00fc\u00df dich",
            Network.player, ball.networkView.viewID, new Vector3(1, 2, 3), new Quaternion(0, 1, 0, 0),
            new byte[] { 1, 2, 255 });
        // None of these calls is sent.
        NetworkView tree = GameObject.Find("Tree").networkView;
        tree.RPC("Whisper", RPCMode.Server, "psst");
        tree.RPC("Hear", RPCMode.Server, 5);
        tree.RPC("Hear", RPCMode.Server);
        tree.RPC("Shout", RPCMode.Server);

        flown = (GameObject)Network.Instantiate(kite, Vector3.zero, Quaternion.identity, 3);
        flown.transform.position = new Vector3(9, 0, 0);
    }

    // Called by the bush.
    public void Leave()
    {
        Network.Disconnect();
        Tell("left as " + Network.peerType + " with " + Network.connections.Length + " connections");
        isDone = true;
    }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (isOn) Tell("disconnected: " + reason);
    }
}
