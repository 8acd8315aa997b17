namespace OrvelEngine {
    /// <summary>The function of a window whose controls are laid out automatically.</summary>
    internal class AutoLayoutWindow {
        private readonly WindowCallback func;
        private readonly Rect rect;
        private readonly LayoutHint[] options;

        public AutoLayoutWindow(WindowCallback func, Rect rect, LayoutHint[] options) {
            this.func = func;
            this.rect = rect;
            this.options = options;
        }

        public void DoWindow(int windowId) {
            LayoutBox group = LayoutEngine.currentGroup;
            if (Event.current.type == EventType.Layout) {
                group.originAtZero = true;
                group.rect = rect;
                group.ApplyOptions(options);
                group.windowId = windowId;
                group.style = GUIWindowRecord.current.style;
            } else {
                group.ResetCursor();
            }
            func(windowId);
        }
    }
}
