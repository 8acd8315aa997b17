namespace OrvelEngine {
    /// <summary>Turns a hinge at a target velocity, in degrees per second, with a limited torque.</summary>
    public struct JointMotor {
        // The field order must match the native struct.
        private float m_TargetVelocity;
        private float m_Force;
        private bool m_FreeSpin;

        public float targetVelocity { get { return m_TargetVelocity; } set { m_TargetVelocity = value; } }
        public float force { get { return m_Force; } set { m_Force = value; } }
        /// <summary>If set, the motor accelerates but never brakes.</summary>
        public bool freeSpin { get { return m_FreeSpin; } set { m_FreeSpin = value; } }
    }
}
