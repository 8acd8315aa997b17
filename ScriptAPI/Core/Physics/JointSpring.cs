namespace OrvelEngine {
    /// <summary>Pulls a joint towards a position.</summary>
    public struct JointSpring {
        // The engine reads and writes the fields by their place.
        public float spring;
        public float damper;
        public float targetPosition;
    }
}
