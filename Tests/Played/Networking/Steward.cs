using System.Collections;
using OrvelEngine;

// Changes the settings and the views of a game that nobody joins.
public class Steward : Companion
{
    protected override string Role { get { return "steward"; } }

    protected override IEnumerator Act(int port)
    {
        Network.InitializeServer(3, port);
        Network.natFacilitatorIP = "127.0.0.2";
        TellSettings();
        ChangeSettings();
        TellSettings();
        ChangeView(ViewOf("Tree"));
        Object first = Instantiate(GameObject.Find("Tree")), second = Instantiate(GameObject.Find("Tree"));
        Network.Destroy((GameObject)second);
        yield return null;
        Tell("clones without an ID: " + (first ? "kept" : "gone") + ", " + (second ? "kept" : "gone"));
        Tell("own address: " + Network.player.ipAddress.Split('.').Length + " numbers, nobody's: '"
             + NetworkPlayer.unassigned.ipAddress + "' " + NetworkPlayer.unassigned.port + " "
             + Network.GetLastPing(NetworkPlayer.unassigned));

        Ping ping = new Ping("127.0.0.1"), nowhere = new Ping("");
        Network.SetLevelPrefix(3);
        Application.LoadLevelAdditive("Glade");
        while (GameObject.Find("Stone") == null) yield return null;
        Tell("stone: " + ViewOf("Stone").viewID);
        Tell("pinging " + ping.ip + ", nowhere: " + nowhere.isDone + " " + nowhere.time);
    }

    private static void ChangeSettings()
    {
        Network.maxConnections = 2;
        Network.incomingPassword = "clover";
        Network.sendRate = 7.5f;
        Network.isMessageQueueRunning = false;
        Network.minimumAllocatableViewIDs = 20;
        Network.useNat = true;
        Network.natFacilitatorPort = 1003;
        Network.natFacilitatorIP = "127.0.0.3";
        Network.useProxy = true;
        Network.proxyIP = "127.0.0.4";
        Network.proxyPort = 1004;
        Network.proxyPassword = "sorrel";
        Network.connectionTesterIP = "127.0.0.5";
        Network.connectionTesterPort = 1005;
        MasterServer.ipAddress = "127.0.0.6";
        MasterServer.port = 1006;
        MasterServer.updateRate = 3;
        MasterServer.dedicatedServer = true;
    }

    private static void TellSettings()
    {
        Tell("game: " + Network.maxConnections + " '" + Network.incomingPassword + "' " + Network.sendRate + " "
             + Network.isMessageQueueRunning + " " + Network.minimumAllocatableViewIDs);
        Tell("NAT: " + Network.useNat + " " + Network.natFacilitatorIP + " " + Network.natFacilitatorPort + ", tester: "
             + Network.connectionTesterIP + " " + Network.connectionTesterPort);
        Tell("proxy: " + Network.useProxy + " " + Network.proxyIP + " " + Network.proxyPort + " '"
             + Network.proxyPassword + "'");
        Tell("master server: " + MasterServer.ipAddress + " " + MasterServer.port + " " + MasterServer.updateRate + " "
             + MasterServer.dedicatedServer);
    }

    private void ChangeView(NetworkView view)
    {
        Tell("view: " + view.observed.GetType().Name + " " + (int)view.stateSynchronization + " " + view.group);
        NetworkViewID old = view.viewID, allocated = Network.AllocateViewID();
        view.observed = this;
        view.stateSynchronization = NetworkStateSynchronization.Off;
        view.group = 31;
        view.viewID = allocated;
        Tell("view: " + view.observed.GetType().Name + " " + (int)view.stateSynchronization + " " + view.group);
        Tell(view.viewID + " of " + NetworkView.Find(allocated).name + ", mine: " + allocated.isMine + ", equal: "
             + (view.viewID == allocated) + " " + (view.viewID == old) + ", unassigned: " + NetworkViewID.unassigned);
    }
}
