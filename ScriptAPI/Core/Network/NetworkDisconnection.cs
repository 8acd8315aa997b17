namespace OrvelEngine {
    public enum NetworkDisconnection {
        Disconnected = 18,
        LostConnection = 19
    }
}
