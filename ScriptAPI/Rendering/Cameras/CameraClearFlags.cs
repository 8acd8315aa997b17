namespace OrvelEngine {
    /// <summary>What a camera clears before it draws.</summary>
    public enum CameraClearFlags {
        /// <summary>Draws the skybox, or clears to the background colour if there is none.</summary>
        Skybox = 1,
        SolidColor = 2,
        Depth = 3,
        Nothing = 4
    }
}
