namespace OrvelEngine {
    /// <summary>A control that can be given the keyboard focus from outside its own call.</summary>
    internal class KeyboardFocusTarget {
        public readonly int controlId;
        private readonly int windowId;
        private readonly int scriptInstanceId;

        /// <summary>The control belongs to the current script or window.</summary>
        public KeyboardFocusTarget(int controlId) {
            this.controlId = controlId;
            windowId = GUIWindowRecord.currentId;
            scriptInstanceId = GUIUtility.currentScriptId;
        }

        public void ApplyFocus() {
            GUIUtility.focusedControl = controlId;
            GUI.FocusWindow(windowId);
            GUIUtility.SetKeyboardScriptInstanceID(scriptInstanceId);
        }
    }
}
