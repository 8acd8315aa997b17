using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>Where a remote call or a state came from.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct NetworkMessageInfo {
        // Filled by the engine, by their place.
        private double m_Timestamp;
        private NetworkPlayer m_Sender;
        private NetworkViewID m_ViewID;

        /// <summary>When it was sent, in seconds of Network.time.</summary>
        public double timestamp => m_Timestamp;
        public NetworkPlayer sender => m_Sender;
        public NetworkView networkView => NetworkView.Find(m_ViewID);
    }
}
