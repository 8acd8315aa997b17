namespace OrvelEngine {
    /// <summary>
    /// Whether a light is computed per pixel. This device lights per vertex, and uses the mode as a priority.
    /// </summary>
    public enum LightRenderMode {
        Auto,
        ForcePixel,
        ForceVertex
    }
}
