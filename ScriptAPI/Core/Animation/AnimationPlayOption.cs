namespace OrvelEngine {
    /// <summary>The predecessor of PlayMode and QueueMode.</summary>
    public enum AnimationPlayOption {
        Stop,
        Queue
    }
}
