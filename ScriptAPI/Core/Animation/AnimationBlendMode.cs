namespace OrvelEngine {
    /// <summary>How an animation joins those that play already.</summary>
    public enum AnimationBlendMode {
        Blend,
        Additive
    }
}
