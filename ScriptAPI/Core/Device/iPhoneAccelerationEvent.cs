namespace OrvelEngine {
    /// <summary>One reading of the accelerometer, in units of gravity along the device's axes.</summary>
    public struct iPhoneAccelerationEvent {
        // The engine fills the whole record.
        private Vector3 m_Acceleration;
        private float m_TimeDelta;

        public Vector3 acceleration => m_Acceleration;
        /// <summary>Seconds since the reading before.</summary>
        public float timeDelta => m_TimeDelta;
        public float deltaTime => m_TimeDelta;
    }
}
