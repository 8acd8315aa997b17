namespace OrvelEngine {
    /// <summary>The state of a drag on a slider's thumb.</summary>
    internal class SliderState {
        /// <summary>The mouse position along the slider when the drag began.</summary>
        public float dragStartPosition;
        public float dragStartValue;
        public bool dragging;
    }
}
