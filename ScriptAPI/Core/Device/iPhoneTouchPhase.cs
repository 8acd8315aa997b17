namespace OrvelEngine {
    public enum iPhoneTouchPhase {
        Began,
        Moved,
        Stationary,
        Ended,
        Cancelled
    }
}
