using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Hosts or joins a network game of one server and its clients.</summary>
    public class Network {
        private const uint AllGroups = 0xFFFFFFFF;

        public static NetworkPlayer player => new NetworkPlayer(Internal_GetPlayer());
        public static extern NetworkPlayer[] connections { [MethodImpl(InternalCall)] get; }
        public static extern bool isClient { [MethodImpl(InternalCall)] get; }
        public static extern bool isServer { [MethodImpl(InternalCall)] get; }
        public static extern NetworkPeerType peerType { [MethodImpl(InternalCall)] get; }
        public static extern int maxConnections {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>Clients must connect with exactly this password, or with none if it is empty.</summary>
        public static extern string incomingPassword {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>
        /// Seconds on this peer's network clock. Time stamps of received messages are converted to it.
        /// </summary>
        public static double time {
            get {
                double now;
                Internal_GetTime(out now);
                return now;
            }
        }
        /// <summary>State updates per second.</summary>
        public static extern float sendRate {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>While false, arriving messages wait.</summary>
        public static extern bool isMessageQueueRunning {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int minimumAllocatableViewIDs {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool useNat { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern string natFacilitatorIP {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int natFacilitatorPort {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern string connectionTesterIP {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int connectionTesterPort {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool useProxy { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern string proxyIP {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int proxyPort { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern string proxyPassword {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public static NetworkConnectionError InitializeServer(int connections, int listenPort) =>
            INTERNAL_CALL_InitializeServer(connections, listenPort);
        /// <summary>Encrypts all messages. Call it before InitializeServer. With an empty incomingPassword it protects
        /// against listeners only: whoever can change the messages on their way can also pose as the server.</summary>
        public static void InitializeSecurity() => INTERNAL_CALL_InitializeSecurity();
        public static NetworkConnectionError Connect(string IP, int remotePort) =>
            Connect(IP, remotePort, "");
        public static NetworkConnectionError Connect(string IP, int remotePort, string password) =>
            Internal_ConnectToSingleIP(IP, remotePort, 0, password);
        /// <summary>Connects to the first of a host's addresses that answers.</summary>
        public static NetworkConnectionError Connect(string[] IPs, int remotePort) =>
            Connect(IPs, remotePort, "");
        public static NetworkConnectionError Connect(string[] IPs, int remotePort, string password) =>
            Internal_ConnectToIPs(IPs, remotePort, 0, password);
        /// <summary>Waits up to the time-out, in milliseconds, for the other peers to be notified.</summary>
        public static void Disconnect() => Disconnect(200);
        public static void Disconnect(int timeout) => INTERNAL_CALL_Disconnect(timeout);
        public static void CloseConnection(NetworkPlayer target, bool sendDisconnectionNotification) =>
            INTERNAL_CALL_CloseConnection(target, sendDisconnectionNotification);

        /// <summary>Instantiates a prefab on all peers, including those that join later.</summary>
        public static Object Instantiate(Object prefab, Vector3 position, Quaternion rotation, int group) =>
            INTERNAL_CALL_Instantiate(prefab, ref position, ref rotation, group);
        /// <summary>
        /// Destroys a game object on all peers. Every connected player is trusted with this, whoever owns the view.
        /// What belongs to a level is there again for players who join later: remove it by a buffered remote call.
        /// </summary>
        public static void Destroy(GameObject gameObject) {
            if (!gameObject)
                return;
            NetworkView view = gameObject.networkView;
            if (!view)
                Debug.LogAsError("Only what has a network view can be destroyed by Network.", gameObject);
            else if (view.viewID == NetworkViewID.unassigned)
                Object.Destroy(gameObject);  // no other peer knows it
            else
                Destroy(view.viewID);
        }
        public static void Destroy(NetworkViewID viewID) => INTERNAL_CALL_Destroy(ref viewID);
        /// <summary>
        /// Destroys the objects whose views the player owns, on all peers. The server owns those of the levels too. A
        /// client calls it for himself before he loads the next level, or his shots stay with the others for good.
        /// </summary>
        public static void DestroyPlayerObjects(NetworkPlayer player) =>
            INTERNAL_CALL_DestroyPlayerObjects(player);
        public static NetworkViewID AllocateViewID() {
            NetworkViewID viewID;
            Internal_AllocateViewID(out viewID);
            return viewID;
        }

        /// <summary>
        /// Removes the buffered calls of a player, a group or a view, so that players who join later do not
        /// get them. Every connected player is trusted with this, whoever made the calls. Removing those of a player
        /// who has left also hides what others took over from him: remove them for each view that he still owns.
        /// </summary>
        public static void RemoveRPCs(NetworkPlayer player) =>
            Internal_RemoveRPCs(player, NetworkViewID.unassigned, AllGroups);
        public static void RemoveRPCs(NetworkPlayer player, int group) =>
            Internal_RemoveRPCs(player, NetworkViewID.unassigned, 1u << group);
        public static void RemoveRPCsInGroup(int group) =>
            Internal_RemoveRPCs(NetworkPlayer.unassigned, NetworkViewID.unassigned, 1u << group);
        public static void RemoveRPCs(NetworkViewID viewID) =>
            Internal_RemoveRPCs(NetworkPlayer.unassigned, viewID, AllGroups);

        public static void SetSendingEnabled(int group, bool enabled) =>
            Internal_SetSendingGlobal(group, enabled);
        public static void SetSendingEnabled(NetworkPlayer player, int group, bool enabled) =>
            Internal_SetSendingSpecific(player, group, enabled);
        /// <summary>
        /// While disabled, the player's remote calls, states and new objects in the group are ignored, but not
        /// Network.Destroy. Reliable states tell only what has changed, so what they told meanwhile stays unknown. To
        /// hide a group for a while, let its sender disable it by SetSendingEnabled, which makes up for the missed
        /// states afterwards.
        /// </summary>
        public static void SetReceivingEnabled(NetworkPlayer player, int group, bool enabled) =>
            INTERNAL_CALL_SetReceivingEnabled(player, group, enabled);
        /// <summary>
        /// Sets the prefix of the scene view IDs of levels loaded from now on, so that late messages for the
        /// previous level are not applied to them.
        /// </summary>
        public static void SetLevelPrefix(int prefix) => INTERNAL_CALL_SetLevelPrefix(prefix);

        /// <summary>The round-trip time in milliseconds; -1 when unknown.</summary>
        public static int GetLastPing(NetworkPlayer player) => INTERNAL_CALL_GetLastPing(player);
        public static int GetAveragePing(NetworkPlayer player) => INTERNAL_CALL_GetAveragePing(player);

        /// <summary>
        /// Tests whether other peers can connect to this device. Call it until the result is not
        /// Undetermined.
        /// </summary>
        public static ConnectionTesterStatus TestConnection() => TestConnection(false);
        public static ConnectionTesterStatus TestConnection(bool forceTest) =>
            INTERNAL_CALL_TestConnection(forceTest);
        public static ConnectionTesterStatus TestConnectionNAT() => INTERNAL_CALL_TestConnectionNAT();
        public static bool HavePublicAddress() => INTERNAL_CALL_HavePublicAddress();

        private static NetworkConnectionError Internal_ConnectToSingleIP(
            string IP, int remotePort, int localPort, string password) =>
            INTERNAL_CALL_Internal_ConnectToSingleIP(IP, remotePort, localPort, password);
        private static NetworkConnectionError Internal_ConnectToIPs(
            string[] IPs, int remotePort, int localPort, string password) =>
            INTERNAL_CALL_Internal_ConnectToIPs(IPs, remotePort, localPort, password);
        private static int Internal_GetPlayer() => INTERNAL_CALL_Internal_GetPlayer();
        private static void Internal_GetTime(out double time) => INTERNAL_CALL_Internal_GetTime(out time);
        private static void Internal_AllocateViewID(out NetworkViewID viewID) =>
            INTERNAL_CALL_Internal_AllocateViewID(out viewID);
        private static void Internal_RemoveRPCs(NetworkPlayer player, NetworkViewID viewID, uint groupMask) =>
            INTERNAL_CALL_Internal_RemoveRPCs(player, ref viewID, groupMask);
        private static void Internal_SetSendingGlobal(int group, bool enabled) =>
            INTERNAL_CALL_Internal_SetSendingGlobal(group, enabled);
        private static void Internal_SetSendingSpecific(NetworkPlayer player, int group, bool enabled) =>
            INTERNAL_CALL_Internal_SetSendingSpecific(player, group, enabled);

        [MethodImpl(InternalCall)]
        private static extern NetworkConnectionError INTERNAL_CALL_InitializeServer(
            int connections, int listenPort);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_InitializeSecurity();
        [MethodImpl(InternalCall)]
        private static extern NetworkConnectionError INTERNAL_CALL_Internal_ConnectToSingleIP(
            string IP, int remotePort, int localPort, string password);
        [MethodImpl(InternalCall)]
        private static extern NetworkConnectionError INTERNAL_CALL_Internal_ConnectToIPs(
            string[] IPs, int remotePort, int localPort, string password);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Disconnect(int timeout);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetPlayer();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_AllocateViewID(out NetworkViewID viewID);
        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_Instantiate(Object prefab, ref Vector3 position,
                                                               ref Quaternion rotation, int group);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Destroy(ref NetworkViewID viewID);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_RemoveRPCs(
            NetworkPlayer player, ref NetworkViewID viewID, uint groupMask);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetSendingGlobal(int group, bool enabled);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetSendingSpecific(
            NetworkPlayer player, int group, bool enabled);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetTime(out double time);
        [MethodImpl(InternalCall)]
        private static extern ConnectionTesterStatus INTERNAL_CALL_TestConnection(bool forceTest);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CloseConnection(NetworkPlayer target,
                                                                 bool sendDisconnectionNotification);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DestroyPlayerObjects(NetworkPlayer player);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetLevelPrefix(int prefix);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetLastPing(NetworkPlayer player);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetAveragePing(NetworkPlayer player);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetReceivingEnabled(
            NetworkPlayer player, int group, bool enabled);
        [MethodImpl(InternalCall)]
        private static extern ConnectionTesterStatus INTERNAL_CALL_TestConnectionNAT();
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_HavePublicAddress();
    }
}
