namespace OrvelEngine {
    /// <summary>Whether a light is worked out for each pixel.</summary>
    public enum LightRenderMode {
        Auto,
        ForcePixel,
        ForceVertex
    }
}
