namespace OrvelEngine {
    /// <summary>Where texture coordinates come from when a mesh has none to use.</summary>
    public enum TexGenMode {
        None,
        ObjectLinear,
        EyeLinear,
        SphereMap,
        CubeReflect,
        CubeNormal
    }
}
