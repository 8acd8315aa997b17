namespace OrvelEngine {
    /// <summary>The state of a control that wants to know when it has the keyboard focus.</summary>
    public interface IFocusListener {
        void OnGainFocus();
        void OnLoseFocus();
    }
}
