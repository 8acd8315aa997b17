namespace OrvelEngine {
    /// <summary>Whether a joint that was pulled apart is put together by force.</summary>
    public enum JointProjectionMode {
        None,
        PositionAndRotation
    }
}
