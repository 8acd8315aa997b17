using System.Collections;
using OrvelEngine;

// The client: is refused, is thrown out, stays at the third attempt, and instantiates a kite.
public class Guest : Companion
{
    public GameObject kite;
    // Set by the bush.
    public bool mayLeave;
    private int failureCount;

    protected override string Role { get { return "client"; } }

    protected override IEnumerator Act(int port)
    {
        Network.Connect("127.0.0.1", port, "thistle");
        while (failureCount < 1) yield return null;
        Network.Connect("127.0.0.1", port, "clover");
        while (failureCount < 2) yield return null;
        Network.Connect(new string[] { "", "127.0.0.1" }, port, "clover");
        while (!IsAt("Ball(Clone)", 5) || Bounces.Of(GameObject.Find("Ball(Clone)")).words == "") yield return null;

        NetworkPlayer me = Network.player, server = Network.connections[0];
        Tell("seen as " + me.externalIP + ", own port: " + (me.externalPort == me.port) + ", server's port: "
             + (server.port == port) + ", pinged: " + (Network.GetLastPing(server) >= 0) + " "
             + (Network.GetAveragePing(server) >= 0));
        SeeBall(GameObject.Find("Ball(Clone)"));
        while (!mayLeave) yield return null;
        Network.Disconnect();
        Tell("left as " + Network.peerType + " with " + Network.connections.Length + " connections");
    }

    private void OnFailedToConnect(NetworkConnectionError error)
    {
        if (isOn) Tell("refused: " + error);
        ++failureCount;
    }

    private void OnConnectedToServer()
    {
        Tell("connected as player " + Network.player + ", client: " + Network.isClient);
    }

    private void SeeBall(GameObject ball)
    {
        Bounces bounces = Bounces.Of(ball);
        Tell("the ball of player " + ball.networkView.owner + " is at " + ball.transform.position + " after "
             + bounces.count + " " + bounces.words);
        Tell("the coin is at " + ViewOf("Coin").transform.position);
        // It belongs to the server, but any player may pick it up.
        Network.Destroy(GameObject.Find("Coin"));
        ViewOf("Tree").RPC("HearAll", RPCMode.Server, true, -5, 2.5f, "gr\u00fc\u00df dich",
            Network.player, ball.networkView.viewID, new Vector3(1, 2, 3), new Quaternion(0, 1, 0, 0),
            new byte[] { 1, 2, 255 });
        // None of these calls is sent.
        NetworkView tree = ViewOf("Tree");
        tree.RPC("Whisper", RPCMode.Server, "psst");
        tree.RPC("Hear", RPCMode.Server, 5);
        tree.RPC("Hear", RPCMode.Server);
        tree.RPC("Shout", RPCMode.Server);
        // The server has switched this one's group off.
        ViewOf("Bush").RPC("Hear", RPCMode.Server, "rustle");

        GameObject flown = (GameObject)Network.Instantiate(kite, Vector3.zero, Quaternion.identity, 3);
        flown.transform.position = new Vector3(9, 0, 0);
    }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (isOn) Tell("disconnected: " + reason);
        ++failureCount;
    }
}
