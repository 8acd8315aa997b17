namespace OrvelEngine {
    /// <summary>
    /// Implemented by control states that want to be notified of gaining and losing the keyboard focus.
    /// </summary>
    public interface IFocusListener {
        void OnGainFocus();
        void OnLoseFocus();
    }
}
