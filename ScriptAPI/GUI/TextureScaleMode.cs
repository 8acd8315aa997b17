namespace OrvelEngine {
    /// <summary>How a texture is fitted into a rectangle of another aspect ratio.</summary>
    public enum TextureScaleMode {
        /// <summary>The texture is stretched to fill the rectangle.</summary>
        Stretch,
        /// <summary>The texture fills the rectangle, and the excess is cropped.</summary>
        Crop,
        /// <summary>The whole texture is shown, centred in the rectangle.</summary>
        Fit
    }
}
