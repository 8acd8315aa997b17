namespace OrvelEngine {
    /// <summary>The older way to say how to play.</summary>
    public enum AnimationPlayOption {
        Stop,
        Queue
    }
}
