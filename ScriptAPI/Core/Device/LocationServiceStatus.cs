namespace OrvelEngine {
    public enum LocationServiceStatus {
        Stopped,
        Initializing,
        Running,
        Failed
    }
}
