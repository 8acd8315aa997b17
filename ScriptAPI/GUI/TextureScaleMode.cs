namespace OrvelEngine {
    /// <summary>How a picture is fitted into a rectangle of another shape.</summary>
    public enum TextureScaleMode {
        /// <summary>The whole picture fills it.</summary>
        Stretch,
        /// <summary>It is filled and what stands out is cut off.</summary>
        Crop,
        /// <summary>The whole picture stands in its middle.</summary>
        Fit
    }
}
