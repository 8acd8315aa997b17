using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>A position of the device. Units are degrees, metres, and seconds since 1970.</summary>
    // The layout must match the engine's packed 28-byte struct.
    [StructLayout(LayoutKind.Sequential, Pack = 4)]
    public struct LocationInfo {
        private float m_Latitude;
        private float m_Longitude;
        private float m_Altitude;
        private float m_HorizontalAccuracy;
        private float m_VerticalAccuracy;
        private double m_Timestamp;

        public float latitude => m_Latitude;
        public float longitude => m_Longitude;
        public float altitude => m_Altitude;
        public float horizontalAccuracy => m_HorizontalAccuracy;
        public float verticalAccuracy => m_VerticalAccuracy;
        public double timestamp => m_Timestamp;
    }
}
