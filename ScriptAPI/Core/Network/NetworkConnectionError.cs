namespace OrvelEngine {
    /// <summary>The result of connecting to a game or to the master server.</summary>
    public enum NetworkConnectionError {
        NoError = 0,
        // Local errors.
        CannotStart = -2,
        CannotConnect = -3,
        NoAddressGiven = -4,
        /// <summary>None of several addresses answered.</summary>
        NoAddressAnswered = -5,
        // Refusals and time-outs.
        ConnectionFailed = 14,
        ServerFull = 17,
        WrongServerKey = 20,
        Banned = 21,
        WrongPassword = 22,
        NATTargetNotConnected = 61,
        NATTargetConnectionLost = 62
    }
}
