using OrvelEngine;

// Lists a game with the master server and finds it there; then connects elsewhere while it insists on hosting.
public class Lobby : Companion
{
    private int port;
    private bool hostsAgain;

    protected override string Role { get { return "lobby"; } }

    protected override void Begin(int port)
    {
        this.port = port;
        Ping ping = new Ping("127.0.0.1");
        Tell("pinging " + ping.ip);
        Network.incomingPassword = "clover";
        Network.InitializeServer(8, 0);
        MasterServer.ipAddress = "127.0.0.1";
        MasterServer.port = port;
        MasterServer.dedicatedServer = true;
        MasterServer.RegisterHost("Meadow", "Our meadow", "come in");
    }

    protected override void Go()
    {
        if (isDone) return;
        HostData[] hosts = MasterServer.PollHostList();
        if (hosts.Length == 0)
        {
            MasterServer.RequestHostList("Meadow");
            return;
        }
        HostData host = hosts[0];
        Tell(host.gameType + ", " + host.gameName + ", " + host.comment + ": " + host.connectedPlayers + " of "
             + host.playerLimit + ", password " + host.passwordProtected + ", NAT " + host.useNat);
        Tell("own port: " + (host.port == Network.player.port) + ", has addresses: " + (host.ip[0].Length > 0));
        MasterServer.ClearHostList();
        Tell("hosts after clearing: " + MasterServer.PollHostList().Length);

        hostsAgain = true;
        Tell("connecting: " + Network.Connect("127.0.0.1", port) + " as " + Network.peerType);
        hostsAgain = false;
        Network.Disconnect();
        isDone = true;
    }

    private void OnDisconnectedFromServer(NetworkDisconnection reason)
    {
        if (hostsAgain) Network.InitializeServer(2, 0);
    }
}
