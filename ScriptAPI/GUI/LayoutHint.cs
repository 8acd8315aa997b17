namespace OrvelEngine {
    /// <summary>
    /// A wish for the automatic layout. AutoLayoutGUI has a function for each usual one: HintMinWidth, say.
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
