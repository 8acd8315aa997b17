namespace OrvelEngine {
    /// <summary>Pulls a joint towards a position.</summary>
    public struct JointSpring {
        // The field order must match the native struct.
        public float spring;
        public float damper;
        public float targetPosition;
    }
}
