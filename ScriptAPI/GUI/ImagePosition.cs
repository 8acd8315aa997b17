namespace OrvelEngine {
    /// <summary>How the image and the text of a control stand to each other.</summary>
    public enum ImagePosition {
        ImageLeft,
        ImageAbove,
        ImageOnly,
        TextOnly
    }
}
