namespace OrvelEngine {
    /// <summary>Which others stop when an animation starts.</summary>
    public enum PlayMode {
        StopSameLayer = 0,
        StopAll = 4
    }
}
