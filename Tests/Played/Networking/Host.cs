using OrvelEngine;

// The server: instantiates a ball, and shuts down when the client has left.
public class Host : Companion
{
    public GameObject ball;
    private GameObject thrown;
    private GameObject kite;

    protected override string Role { get { return "server"; } }

    protected override void Begin(int port)
    {
        Network.incomingPassword = "clover";
        Network.InitializeSecurity();
        Tell("started: " + Network.InitializeServer(2, port));
    }

    private void OnServerInitialized(NetworkPlayer player)
    {
        if (!isOn) return;
        Tell("serving as player " + player);
        thrown = (GameObject)Network.Instantiate(ball, new Vector3(1, 2, 3), Quaternion.identity, 0);
        thrown.networkView.RPC("Hear", RPCMode.AllBuffered, "the ball is in the air");
    }

    private void OnPlayerConnected(NetworkPlayer player)
    {
        Tell("player " + player + " of " + Network.connections.Length + " came from " + player.ipAddress);
        thrown.transform.position = new Vector3(5, 2, 3);
        Bounces.Of(thrown).count = 7;
    }

    protected override void Go()
    {
        if (kite != null || !IsAt(GameObject.Find("Kite(Clone)"), 9)) return;
        kite = GameObject.Find("Kite(Clone)");
        Tell("the kite of player " + kite.networkView.owner + " flies, mine: " + kite.networkView.isMine);
        GameObject.Find("Bush").networkView.RPC("Hear", kite.networkView.owner, "well flown");
    }

    private void OnPlayerDisconnected(NetworkPlayer player)
    {
        Tell("player " + player + " left, coin gone: " + (GameObject.Find("Coin") == null));
        Network.RemoveRPCs(player);
        Network.DestroyPlayerObjects(player);
        Network.Disconnect();
        isDone = true;
    }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (isOn) Tell("closed: " + reason);
    }
}
