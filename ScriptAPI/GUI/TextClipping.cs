namespace OrvelEngine {
    /// <summary>What happens to content that does not fit its control.</summary>
    public enum TextClipping {
        Overflow,
        Clip
    }
}
