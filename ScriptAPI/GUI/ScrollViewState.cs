namespace OrvelEngine {
    /// <summary>What a scroll view remembers from one event to the next.</summary>
    internal class ScrollViewState {
        public Rect outerRect;
        /// <summary>The part of the content that fits beside the scrollbars, before scrolling.</summary>
        public Rect visibleRect;
        public Vector2 scrollOffset;
        /// <summary>The offset was changed by the view itself and goes to the caller the next time.</summary>
        public bool applyPending;

        // Asked for by ScrollTo, on the screen.
        public bool scrollTargetPending;
        public Rect scrollTarget;
    }
}
