namespace OrvelEngine {
    /// <summary>How a texture's pixels are stored.</summary>
    public enum TextureFormat {
        Alpha8 = 1,
        ARGB4444 = 2,
        RGB24 = 3,
        RGBA32 = 4,
        ARGB32 = 5,
        RGBAFloat = 6,
        RGB565 = 7,
        BGR24 = 8,
        LuminanceAlpha16 = 9,
        // Compressed.
        DXT1 = 10,
        DXT3 = 11,
        DXT5 = 12,
        PVRTC_RGB2 = 30,
        PVRTC_RGBA2 = 31,
        PVRTC_RGB4 = 32,
        PVRTC_RGBA4 = 33
    }
}
