namespace OrvelEngine {
    /// <summary>What one camera needs to draw a terrain.</summary>
    internal sealed class TerrainCameraState {
        public Camera camera;
        public HeightmapRenderer heightmapRenderer;
        public TreeRenderer treeRenderer;
        public DetailRenderer detailRenderer;
        public int lastUsedFrame;

        public void Cleanup() {
            treeRenderer.Cleanup();
            heightmapRenderer.Cleanup();
            detailRenderer.Cleanup();
        }
    }
}
