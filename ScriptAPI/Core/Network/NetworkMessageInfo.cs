using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>The origin of a remote call or a state update.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct NetworkMessageInfo {
        // The engine writes these fields by offset: keep their order.
        private double m_Timestamp;
        private NetworkPlayer m_Sender;
        private NetworkViewID m_ViewID;

        /// <summary>When it was sent, in seconds of Network.time.</summary>
        public double timestamp => m_Timestamp;
        /// <summary>-1 where the caller itself receives the call. Clients always get the server, which relays the
        /// calls of the others: pass Network.player along where they have to know the caller.</summary>
        public NetworkPlayer sender => m_Sender;
        public NetworkView networkView => NetworkView.Find(m_ViewID);
    }
}
