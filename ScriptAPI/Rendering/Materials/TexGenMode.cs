namespace OrvelEngine {
    /// <summary>How texture coordinates are generated in place of the mesh's own.</summary>
    public enum TexGenMode {
        None,
        ObjectLinear,
        EyeLinear,
        SphereMap,
        CubeReflect,
        CubeNormal
    }
}
