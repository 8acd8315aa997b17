namespace OrvelEngine {
    /// <summary>What a scroll view remembers from one event to the next.</summary>
    internal class ScrollViewState {
        public Rect outerRect;
        /// <summary>The part of the content that fits beside the scrollbars, before scrolling.</summary>
        public Rect visibleRect;
        /// <summary>What the caller has passed to the last call, and what it got.</summary>
        public Vector2 givenPosition, returnedPosition;
        public Vector2 scrollOffset;
        /// <summary>Where the end of the content is in sight. Infinite in events that don't tell.</summary>
        public Vector2 maxOffset;
        /// <summary>
        /// The view changed the offset itself, which overrides the caller's in the next call.
        /// </summary>
        public bool applyPending;

        // The target of ScrollTo, in screen space.
        public bool scrollTargetPending;
        public Rect scrollTarget;
    }
}
