namespace OrvelEngine {
    /// <summary>
    /// Whether textures stay sharp when seen at a slant: none, those that ask for it, or all.
    /// </summary>
    public enum AnisotropicFiltering {
        Disable,
        Enable,
        ForceEnable
    }
}
