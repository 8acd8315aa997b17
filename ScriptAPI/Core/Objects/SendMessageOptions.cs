namespace OrvelEngine {
    /// <summary>Passed with every message. In this player a message without a receiver is never an error.</summary>
    public enum SendMessageOptions {
        Default,
        ReceiverOptional
    }
}
