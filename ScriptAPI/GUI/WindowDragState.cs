namespace OrvelEngine {
    /// <summary>How a window is held while the user moves it.</summary>
    internal class WindowDragState {
        /// <summary>From the window's corner to the mouse, on the screen.</summary>
        public Vector2 grabOffset;
    }
}
