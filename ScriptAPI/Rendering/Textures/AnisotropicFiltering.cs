namespace OrvelEngine {
    /// <summary>Which textures are filtered anisotropically: none, those that request it, or all.</summary>
    public enum AnisotropicFiltering {
        Disable,
        Enable,
        ForceEnable
    }
}
