using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Links the game object to its counterparts on the other peers. One that is switched off misses what happens
    /// meanwhile: hide its renderers instead.
    /// </summary>
    public class NetworkView : Behaviour {
        /// <summary>The component whose state is synchronised.</summary>
        public extern Component observed { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern NetworkStateSynchronization stateSynchronization {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>0 to 31. Sending and receiving can be disabled for each group.</summary>
        public extern int group { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public NetworkViewID viewID {
            get {
                NetworkViewID value;
                Internal_GetViewID(this, out value);
                return value;
            }
            set { Internal_SetViewID(this, value); }
        }
        public bool isMine => viewID.isMine;
        public NetworkPlayer owner => viewID.owner;

        /// <summary>
        /// Calls a method with the RPC attribute on the game object's scripts, on the peers that the mode
        /// selects. It may take bool, int, float, string (at most 4095 bytes of UTF-8), Vector3, Quaternion,
        /// NetworkPlayer, NetworkViewID and byte[]; a NetworkMessageInfo at the end is added on arrival.
        /// </summary>
        public void RPC(string name, RPCMode mode, params object[] args) =>
            Internal_RPC(this, name, mode, args);
        public void RPC(string name, NetworkPlayer target, params object[] args) =>
            Internal_RPC_Target(this, name, target, args);
        /// <summary>Sets whether the player is sent this view's state.</summary>
        public bool SetScope(NetworkPlayer player, bool relevant) =>
            INTERNAL_CALL_SetScope(this, player, relevant);
        public static NetworkView Find(NetworkViewID viewID) => INTERNAL_CALL_Find(ref viewID);

        private static void Internal_RPC(NetworkView view, string name, RPCMode mode, object[] args) =>
            INTERNAL_CALL_Internal_RPC(view, name, mode, args);
        private static void Internal_RPC_Target(NetworkView view, string name, NetworkPlayer target,
                                                object[] args) =>
            INTERNAL_CALL_Internal_RPC_Target(view, name, target, args);
        private static void Internal_GetViewID(NetworkView view, out NetworkViewID viewID) =>
            INTERNAL_CALL_Internal_GetViewID(view, out viewID);
        private static void Internal_SetViewID(NetworkView view, NetworkViewID viewID) =>
            INTERNAL_CALL_Internal_SetViewID(view, ref viewID);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_RPC(NetworkView view, string name, RPCMode mode,
                                                              object[] args);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_RPC_Target(
            NetworkView view, string name, NetworkPlayer target, object[] args);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetViewID(
            NetworkView view, out NetworkViewID viewID);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetViewID(
            NetworkView view, ref NetworkViewID viewID);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_SetScope(NetworkView self, NetworkPlayer player,
                                                          bool relevant);
        [MethodImpl(InternalCall)]
        private static extern NetworkView INTERNAL_CALL_Find(ref NetworkViewID viewID);
    }
}
