namespace OrvelEngine {
    /// <summary>A square of the ground at one level of detail, as one camera sees it.</summary>
    internal sealed class HeightmapPatch {
        /// <summary>There is a mesh just while the mesh's state is Drawn.</summary>
        public Mesh mesh;
        /// <summary>What the mesh's triangles were made for; see PatchStripCache.</summary>
        public int edgeMask = -1;
        /// <summary>
        /// How far the patch may be off, in world units. Infinite when the heights have changed since it was
        /// worked out.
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
