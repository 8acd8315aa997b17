namespace OrvelEngine {
    public enum TerrainLighting {
        VertexLit,
        Lightmap,
        LightmapAndRealtimeShadows
    }
}
