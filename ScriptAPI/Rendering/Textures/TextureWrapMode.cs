namespace OrvelEngine {
    public enum TextureWrapMode {
        Repeat,
        Clamp
    }
}
