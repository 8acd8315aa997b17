namespace OrvelEngine {
    /// <summary>How a view's state is sent. All peers must agree: change it on each of them.</summary>
    public enum NetworkStateSynchronization {
        Off,
        ReliableDeltaCompressed,
        Unreliable
    }
}
