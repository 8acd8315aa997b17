namespace OrvelEngine {
    /// <summary>Whether others can connect to this device.</summary>
    public enum ConnectionTesterStatus {
        Error = -2,
        /// <summary>The test is still running.</summary>
        Undetermined = -1,
        NATFailed = 0,
        NATWorks = 1,
        /// <summary>The address is public and the server can be reached.</summary>
        PublicAddressWorks = 2,
        PublicAddressPortBlocked = 3,
        PublicAddressNoServer = 4
    }
}
