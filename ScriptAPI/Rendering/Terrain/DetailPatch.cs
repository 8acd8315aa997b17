namespace OrvelEngine {
    /// <summary>All details of one kind on a square of the ground.</summary>
    internal sealed class DetailPatch {
        /// <summary>Null when none of the kind grow there.</summary>
        public Mesh mesh;
        public int x;
        public int z;
        public bool visible;
    }
}
