namespace OrvelEngine {
    /// <summary>One reading of the accelerometer, in units of gravity along the device's axes.</summary>
    public struct iPhoneAccelerationEvent {
        // The layout must match the engine's AccelerationEvent.
        private Vector3 m_Acceleration;
        private float m_TimeDelta;

        public Vector3 acceleration => m_Acceleration;
        /// <summary>Seconds since the previous reading.</summary>
        public float timeDelta => m_TimeDelta;
        public float deltaTime => m_TimeDelta;
    }
}
