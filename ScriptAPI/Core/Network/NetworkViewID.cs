using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Identifies a network view on all peers.</summary>
    public struct NetworkViewID {
        // The engine reads and writes these fields by offset: keep their order.
        private int levelPrefix;
        private int id;
        private int type;

        public static extern NetworkViewID unassigned { [MethodImpl(InternalCall)] get; }
        public bool isMine => Internal_IsMine(this);
        /// <summary>Only the server knows all owners: to a client, it owns all that is not the client's.</summary>
        public NetworkPlayer owner {
            get {
                NetworkPlayer player;
                Internal_GetOwner(this, out player);
                return player;
            }
        }

        public static bool operator ==(NetworkViewID a, NetworkViewID b) => Internal_Compare(a, b);
        public static bool operator !=(NetworkViewID a, NetworkViewID b) => !Internal_Compare(a, b);
        public override bool Equals(object other) =>
            other is NetworkViewID that && Internal_Compare(this, that);
        public override int GetHashCode() => levelPrefix ^ id ^ type;
        public override string ToString() => Internal_GetString(this);

        private static bool Internal_IsMine(NetworkViewID value) => INTERNAL_CALL_Internal_IsMine(ref value);
        private static void Internal_GetOwner(NetworkViewID value, out NetworkPlayer player) =>
            INTERNAL_CALL_Internal_GetOwner(ref value, out player);
        private static string Internal_GetString(NetworkViewID value) =>
            INTERNAL_CALL_Internal_GetString(ref value);
        private static bool Internal_Compare(NetworkViewID a, NetworkViewID b) =>
            INTERNAL_CALL_Internal_Compare(ref a, ref b);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_IsMine(ref NetworkViewID value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetOwner(
            ref NetworkViewID value, out NetworkPlayer player);
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_Internal_GetString(ref NetworkViewID value);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_Compare(ref NetworkViewID a, ref NetworkViewID b);
    }
}
