namespace OrvelEngine {
    /// <summary>
    /// A constraint for automatic layout. AutoLayoutGUI has functions that make the usual ones, such as
    /// HintMinWidth.
    /// </summary>
    public class LayoutHint {
        internal readonly LayoutHintKind kind;
        internal readonly object value;

        /// <summary>The value is a float for sizes, an int for stretching and spacing.</summary>
        public LayoutHint(LayoutHintKind kind, object value) {
            this.kind = kind;
            this.value = value;
        }
    }
}
