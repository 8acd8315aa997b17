namespace OrvelEngine {
    /// <summary>
    /// How small plants are drawn: as meshes, as grass that waves, or as grass that also faces the camera.
    /// </summary>
    public enum DetailRenderMode {
        VertexLit,
        Grass,
        GrassBillboard
    }
}
