namespace OrvelEngine {
    /// <summary>The pixel format of a render texture.</summary>
    public enum RenderTextureFormat {
        ARGB32,
        Depth
    }
}
