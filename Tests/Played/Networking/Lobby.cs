using System.Collections;
using OrvelEngine;

// Tests its connection, lists a game with the master server, finds it there and withdraws it; then connects elsewhere
// while it insists on hosting. The master server is the facilitator too.
public class Lobby : Companion
{
    private bool hostsAgain;

    protected override string Role { get { return "lobby"; } }

    protected override IEnumerator Act(int port)
    {
        yield return StartCoroutine(TestConnection(port));
        Network.incomingPassword = "clover";
        Network.InitializeServer(8, 0);
        MasterServer.ipAddress = "127.0.0.1";
        MasterServer.port = port;
        MasterServer.dedicatedServer = true;
        MasterServer.RegisterHost("Meadow", "Our meadow", "come in");
        yield return StartCoroutine(WaitForHosts(1));
        HostData host = MasterServer.PollHostList()[0];
        Tell(host.gameType + ", " + host.gameName + ", " + host.comment + ": " + host.connectedPlayers + " of "
             + host.playerLimit + ", password " + host.passwordProtected + ", NAT " + host.useNat);
        Tell("own port: " + (host.port == Network.player.port) + ", addresses: " + string.Join(" ", host.ip));
        MasterServer.ClearHostList();
        Tell("hosts after clearing: " + MasterServer.PollHostList().Length);
        yield return StartCoroutine(WaitForHosts(1));
        MasterServer.UnregisterHost();
        yield return StartCoroutine(WaitForHosts(0));

        hostsAgain = true;
        Tell("connecting: " + Network.Connect("127.0.0.1", port) + " as " + Network.peerType);
        hostsAgain = false;
        Network.Disconnect();
    }

    private static IEnumerator TestConnection(int port)
    {
        Network.natFacilitatorIP = "127.0.0.1";
        Network.natFacilitatorPort = port;
        Network.connectionTesterIP = "127.0.0.1";
        Tell("testing: " + Network.TestConnectionNAT());
        while (Network.TestConnection() == ConnectionTesterStatus.Undetermined) yield return null;
        Tell("through the router: " + (int)Network.TestConnection());
        // With a public address the second test finds that no server runs; without, the first result stands.
        Network.TestConnection(true);
        yield return null;
        Tell("fits the address: " + ((int)Network.TestConnection() == (Network.HavePublicAddress() ? 4 : 1)));
    }

    private static IEnumerator WaitForHosts(int count)
    {
        while (MasterServer.PollHostList().Length != count)
        {
            MasterServer.RequestHostList("Meadow");
            yield return null;
        }
    }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (hostsAgain) Network.InitializeServer(2, 0);
    }
}
