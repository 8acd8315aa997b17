namespace OrvelEngine {
    /// <summary>
    /// Drives a joint with no more than the maximum force: to a position by a spring and a damper, or to a
    /// velocity alone like a motor. With both, the damper works towards the target velocity.
    /// </summary>
    public struct JointDrive {
        // The field order must match the native struct.
        private JointDriveMode m_Mode;
        private float m_PositionSpring;
        private float m_PositionDamper;
        private float m_MaximumForce;

        public JointDriveMode mode { get { return m_Mode; } set { m_Mode = value; } }
        public float positionSpring { get { return m_PositionSpring; } set { m_PositionSpring = value; } }
        public float positionDamper { get { return m_PositionDamper; } set { m_PositionDamper = value; } }
        public float maximumForce { get { return m_MaximumForce; } set { m_MaximumForce = value; } }
    }
}
