namespace OrvelEngine {
    /// <summary>The state of a drag on a window.</summary>
    internal class WindowDragState {
        /// <summary>From the window's corner to the mouse, on the screen.</summary>
        public Vector2 grabOffset;
    }
}
