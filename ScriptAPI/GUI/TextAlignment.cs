namespace OrvelEngine {
    public enum TextAlignment {
        Left,
        Center,
        Right
    }
}
