namespace OrvelEngine {
    /// <summary>How the thumb of a slider is held.</summary>
    internal class SliderState {
        /// <summary>Of the mouse, from the slider's beginning.</summary>
        public float dragStartPosition;
        public float dragStartValue;
        public bool dragging;
    }
}
