namespace OrvelEngine {
    /// <summary>Who runs a remote call. Buffered calls also reach players who join later.</summary>
    public enum RPCMode {
        Server = 0,
        Others = 1,
        /// <summary>This peer runs the call first.</summary>
        All = 2,
        OthersBuffered = 5,
        AllBuffered = 6
    }
}
