namespace OrvelEngine {
    /// <summary>How a view's state goes to the others.</summary>
    public enum NetworkStateSynchronization {
        Off,
        ReliableDeltaCompressed,
        Unreliable
    }
}
