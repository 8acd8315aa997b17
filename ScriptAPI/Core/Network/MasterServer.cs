using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Registers servers with a master server, and lists them for players.</summary>
    public class MasterServer {
        public static extern string ipAddress {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int port { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Seconds between updates of a registered server's entry.</summary>
        public static extern int updateRate {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>Whether this server has no player of its own.</summary>
        public static extern bool dedicatedServer {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        /// <summary>
        /// Requests the servers of a game type; PollHostList returns them once they have arrived.
        /// </summary>
        public static void RequestHostList(string gameTypeName) =>
            INTERNAL_CALL_RequestHostList(gameTypeName);
        public static HostData[] PollHostList() => INTERNAL_CALL_PollHostList();
        public static void ClearHostList() => INTERNAL_CALL_ClearHostList();
        public static void RegisterHost(string gameTypeName, string gameName) =>
            RegisterHost(gameTypeName, gameName, "");
        public static void RegisterHost(string gameTypeName, string gameName, string comment) =>
            INTERNAL_CALL_RegisterHost(gameTypeName, gameName, comment);
        public static void UnregisterHost() => INTERNAL_CALL_UnregisterHost();

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RequestHostList(string gameTypeName);
        [MethodImpl(InternalCall)]
        private static extern HostData[] INTERNAL_CALL_PollHostList();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RegisterHost(string gameTypeName, string gameName,
                                                              string comment);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_UnregisterHost();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ClearHostList();
    }
}
