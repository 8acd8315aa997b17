namespace OrvelEngine {
    /// <summary>When a queued animation starts.</summary>
    public enum QueueMode {
        CompleteOthers,
        PlayNow
    }
}
