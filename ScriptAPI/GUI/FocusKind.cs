namespace OrvelEngine {
    /// <summary>How a control takes part in keyboard focus.</summary>
    public enum FocusKind {
        MouseOnly,
        KeyboardFocusable,
        NonInteractive
    }
}
