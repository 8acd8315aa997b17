namespace OrvelEngine {
    /// <summary>What the player can do while a movie runs.</summary>
    public enum iPhoneMovieControlMode {
        Default,
        VolumeOnly,
        CancelOnTouch,
        Hidden
    }
}
