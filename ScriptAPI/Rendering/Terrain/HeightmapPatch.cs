namespace OrvelEngine {
    /// <summary>A square of the ground at one level of detail, as one camera sees it.</summary>
    internal sealed class HeightmapPatch {
        /// <summary>Exists only while meshState is Drawn.</summary>
        public Mesh mesh;
        /// <summary>The edge mask that the mesh's triangles were built for; see PatchStripCache.</summary>
        public int edgeMask = -1;
        /// <summary>
        /// The patch's height error in world units. Infinite if the heights have changed since it was
        /// computed.
        /// </summary>
        public float error = 1;
        public PatchState state;
        public PatchState meshState;
        public int x;
        public int y;
        public int level;
        public Bounds bounds;
        /// <summary>Whether it is near enough to show the ground textures.</summary>
        public bool useSplat;
    }
}
