namespace OrvelEngine {
    internal enum PatchState {
        /// <summary>A coarser patch is drawn in its place.</summary>
        None,
        /// <summary>Its four children are considered instead.</summary>
        Split,
        Drawn
    }
}
