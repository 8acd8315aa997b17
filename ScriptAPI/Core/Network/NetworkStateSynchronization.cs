namespace OrvelEngine {
    /// <summary>How a view's state is sent.</summary>
    public enum NetworkStateSynchronization {
        Off,
        ReliableDeltaCompressed,
        Unreliable
    }
}
