using System.Globalization;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>One of the connected peers: 0 is the server.</summary>
    public struct NetworkPlayer {
        private int index;

        internal NetworkPlayer(int index) { this.index = index; }
        /// <summary>Only the engine creates players: this logs an error and yields player 0.</summary>
        public NetworkPlayer(string ip, int port) : this(0) {
            Debug.LogAsError("Not a real player.");
        }

        public static NetworkPlayer unassigned => new NetworkPlayer(-1);

        public string ipAddress => IsThisPeer ? Internal_GetLocalIP() : Internal_GetIPAddress(index);
        public int port => IsThisPeer ? Internal_GetLocalPort() : Internal_GetPort(index);
        /// <summary>This peer's address as the others see it.</summary>
        public string externalIP => Internal_GetExternalIP();
        public int externalPort => Internal_GetExternalPort();

        public static bool operator ==(NetworkPlayer a, NetworkPlayer b) => a.index == b.index;
        public static bool operator !=(NetworkPlayer a, NetworkPlayer b) => a.index != b.index;
        public override bool Equals(object other) => other is NetworkPlayer that && this == that;
        public override int GetHashCode() => index;
        public override string ToString() => index.ToString(CultureInfo.InvariantCulture);

        internal int Index => index;
        private bool IsThisPeer => index == Internal_GetPlayerIndex();

        private static string Internal_GetIPAddress(int index) => INTERNAL_CALL_Internal_GetIPAddress(index);
        private static int Internal_GetPort(int index) => INTERNAL_CALL_Internal_GetPort(index);
        private static string Internal_GetExternalIP() => INTERNAL_CALL_Internal_GetExternalIP();
        private static int Internal_GetExternalPort() => INTERNAL_CALL_Internal_GetExternalPort();
        private static string Internal_GetLocalIP() => INTERNAL_CALL_Internal_GetLocalIP();
        private static int Internal_GetLocalPort() => INTERNAL_CALL_Internal_GetLocalPort();
        private static int Internal_GetPlayerIndex() => INTERNAL_CALL_Internal_GetPlayerIndex();

        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_Internal_GetIPAddress(int index);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetPort(int index);
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_Internal_GetExternalIP();
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetExternalPort();
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_Internal_GetLocalIP();
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetLocalPort();
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetPlayerIndex();
    }
}
