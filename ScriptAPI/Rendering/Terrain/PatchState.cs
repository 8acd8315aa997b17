namespace OrvelEngine {
    internal enum PatchState {
        /// <summary>A coarser patch is drawn in its place.</summary>
        None,
        /// <summary>The four finer patches are looked at in its place.</summary>
        Split,
        Drawn
    }
}
