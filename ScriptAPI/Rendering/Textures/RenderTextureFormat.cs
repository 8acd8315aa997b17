namespace OrvelEngine {
    /// <summary>What each pixel of a render texture holds.</summary>
    public enum RenderTextureFormat {
        ARGB32,
        Depth
    }
}
