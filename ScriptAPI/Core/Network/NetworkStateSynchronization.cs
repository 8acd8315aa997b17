namespace OrvelEngine {
    /// <summary>How a view's state is sent. All peers must agree: change it on each of them. A view that was Off when it
    /// was enabled sends nothing until it is disabled and enabled again.</summary>
    public enum NetworkStateSynchronization {
        Off,
        ReliableDeltaCompressed,
        Unreliable
    }
}
