namespace OrvelEngine {
    /// <summary>What happens to the content of a control that has no room for it.</summary>
    public enum TextClipping {
        Overflow,
        Clip
    }
}
