namespace OrvelEngine {
    /// <summary>Whether the bodies of a joint that was pulled apart are snapped back at once.</summary>
    public enum JointProjectionMode {
        None,
        PositionAndRotation
    }
}
