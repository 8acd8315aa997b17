namespace OrvelEngine {
    /// <summary>Drives a joint towards its targets, with no more than the maximum force.</summary>
    public struct JointDrive {
        // The engine reads and writes the fields by their place.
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
