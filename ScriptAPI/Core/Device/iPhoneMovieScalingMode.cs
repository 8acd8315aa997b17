namespace OrvelEngine {
    public enum iPhoneMovieScalingMode {
        None,
        AspectFit,
        AspectFill,
        Fill
    }
}
