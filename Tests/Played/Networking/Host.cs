using System.Collections;
using System.IO;
using OrvelEngine;

// The server: throws its first player out, plays ball with the second, and shuts down when that one has left.
public class Host : Companion
{
    public GameObject ball;
    private GameObject thrown;

    protected override string Role { get { return "server"; } }

    protected override IEnumerator Act(int port)
    {
        Network.incomingPassword = "clover";
        Network.InitializeSecurity();
        Tell("started: " + Network.InitializeServer(2, port) + ", server: " + Network.isServer);
        // Renamed, so that the test never reads half a number.
        File.WriteAllText(Home + "/port.new", Network.player.port.ToString());
        File.Move(Home + "/port.new", Home + "/port.txt");

        while (!IsAt("Kite(Clone)", 9)) yield return null;
        NetworkView kite = ViewOf("Kite(Clone)");
        Tell("the kite of player " + kite.owner + " flies, mine: " + kite.isMine);
        Flaps flaps = (Flaps)kite.GetComponent(typeof(Flaps));
        Tail tail = (Tail)kite.transform.Find("Tail").GetComponent(typeof(Tail));
        while (tail.length == 0) yield return null;
        tail.gameObject.active = false;
        while (flaps.count < 15) yield return null;
        // What is played meanwhile arrives in one frame.
        Network.isMessageQueueRunning = false;
        for (int i = 0; i < 20; ++i) yield return null;
        Network.isMessageQueueRunning = true;
        while (!IsAt("Kite(Clone)", 10)) yield return null;
        Tell("it has flapped " + flaps.count + " times, folded " + flaps.foldCount + " times and beaten "
             // Of 18 beats, a busy machine may lose a few.
             + (flaps.beatCount > 14 ? "often" : flaps.beatCount + " times"));
        // States have passed the hidden tail by, then it reads one in part. The next ones tell only what has changed.
        tail.gameObject.active = true;
        foreach (bool isTangled in new[] { true, false })
        {
            tail.isTangled = isTangled;
            int waves = tail.waves;
            while (tail.waves == waves) yield return null;
        }
        Tell("its tail is " + tail.length + " long");
        Network.SetLevelPrefix(1);
        Application.LoadLevelAdditive("Glade");
        while (GameObject.Find("Stone") == null) yield return null;
        // These arrive in one frame.
        ViewOf("Tree").RPC("OpenGlade", kite.owner);
        ViewOf("Stone").RPC("Hear", kite.owner, "the glade is open");
        ViewOf("Bush").RPC("Hear", kite.owner, "well flown");

        while (Network.connections.Length > 0) yield return null;
        yield return null;
        Tell("kite gone: " + (kite == null) + ", ball gone: " + (thrown == null));
        Network.Disconnect();
    }

    private void OnServerInitialized(NetworkPlayer player)
    {
        if (isOn) Tell("serving as player " + player);
    }

    private void OnPlayerConnected(NetworkPlayer player)
    {
        Tell("player " + player + " of " + Network.connections.Length + " came from " + player.ipAddress);
        if (thrown == null)
        {
            Network.CloseConnection(player, true);
            ThrowBall();
            return;
        }
        thrown.transform.position = new Vector3(5, 2, 3);
        Bounces.Of(thrown).Land(player);
        ViewOf("Coin").transform.position = new Vector3(4, 0, 0);
        Tell("coin hidden: " + ViewOf("Coin").SetScope(player, false));
        SwitchGroups(player);
    }

    // Of the buffered calls, only the ball's are left for the next player.
    private void ThrowBall()
    {
        thrown = (GameObject)Network.Instantiate(ball, new Vector3(1, 2, 3), Quaternion.identity, 0);
        thrown.networkView.RPC("Hear", RPCMode.AllBuffered, "the ball is in the air");
        GameObject bursting = (GameObject)Network.Instantiate(ball, new Vector3(0, 9, 0), Quaternion.identity, 0);
        bursting.networkView.RPC("Burst", RPCMode.AllBuffered);
        NetworkView tree = ViewOf("Tree");
        tree.RPC("Hear", RPCMode.OthersBuffered, "removed by view");
        Network.RemoveRPCs(tree.viewID);
        tree.group = 3;
        tree.RPC("Hear", RPCMode.OthersBuffered, "removed by group");
        Network.RemoveRPCsInGroup(3);
        tree.group = 4;
        tree.RPC("Hear", RPCMode.OthersBuffered, "removed by player and group");
        Network.RemoveRPCs(Network.player, 4);
    }

    private static void SwitchGroups(NetworkPlayer player)
    {
        NetworkView tree = ViewOf("Tree");
        tree.RPC("Hear", RPCMode.Server, "for the server alone");
        tree.RPC("Hear", Network.player, "for this player alone");
        Network.SetSendingEnabled(tree.group, false);
        tree.RPC("Hear", RPCMode.Others, "off for all");
        Network.SetSendingEnabled(tree.group, true);
        Network.SetSendingEnabled(player, tree.group, false);
        tree.RPC("Hear", RPCMode.Others, "off for this player");
        Network.SetSendingEnabled(player, tree.group, true);
        tree.RPC("Hear", RPCMode.Others, "on again");
        ViewOf("Bush").group = 5;
        Network.SetReceivingEnabled(player, 5, false);
    }

    private void OnPlayerDisconnected(NetworkPlayer player)
    {
        Tell("player " + player + " left, coin gone: " + (GameObject.Find("Coin") == null));
        Network.RemoveRPCs(player);
        Network.DestroyPlayerObjects(player);
    }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (isOn) Tell("closed: " + reason);
    }
}
