namespace OrvelEngine {
    /// <summary>The controls that the user has while a movie plays.</summary>
    public enum iPhoneMovieControlMode {
        Default,
        VolumeOnly,
        CancelOnTouch,
        Hidden
    }
}
