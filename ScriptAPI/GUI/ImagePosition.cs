namespace OrvelEngine {
    /// <summary>How a control arranges its image and text.</summary>
    public enum ImagePosition {
        ImageLeft,
        ImageAbove,
        ImageOnly,
        TextOnly
    }
}
