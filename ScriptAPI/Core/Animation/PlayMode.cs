namespace OrvelEngine {
    /// <summary>Which other animations stop when one starts.</summary>
    public enum PlayMode {
        StopSameLayer = 0,
        StopAll = 4
    }
}
