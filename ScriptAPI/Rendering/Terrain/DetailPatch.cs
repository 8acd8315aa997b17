namespace OrvelEngine {
    /// <summary>The details of one render mode on a square of the ground.</summary>
    internal sealed class DetailPatch {
        /// <summary>Null if the square has no such details.</summary>
        public Mesh mesh;
        public int x;
        public int z;
        /// <summary>The terrain data's revision of the square from which the mesh was built.</summary>
        public int revision;
        public bool visible;
    }
}
