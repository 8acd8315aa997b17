namespace OrvelEngine {
    /// <summary>How an animation is combined with the others that are playing.</summary>
    public enum AnimationBlendMode {
        Blend,
        Additive
    }
}
