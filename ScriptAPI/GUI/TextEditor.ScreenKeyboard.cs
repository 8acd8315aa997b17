namespace OrvelEngine {
    // The phone has one keyboard, which serves one field after the other.
    public partial class TextEditor {
        private static TextEditor keyboardUser;

        private iPhoneKeyboard screenKeyboard;
        // The text typed for this field before another field took the keyboard.
        private string leftText;

        internal void OpenScreenKeyboard(string text) {
            if (keyboardUser != null)
                keyboardUser.LeaveScreenKeyboard();
            keyboardUser = this;
            // The field may have had the keyboard already.
            screenKeyboard =
                iPhoneKeyboard.Open(leftText ?? text, iPhoneKeyboardType.Default, true, multiline, isPassword);
            leftText = null;
        }

        private void LeaveScreenKeyboard() {
            if (screenKeyboard != null)
                leftText = screenKeyboard.text;
            screenKeyboard = null;
        }

        /// <summary>Returns the keyboard's text, or null if this field has no keyboard.</summary>
        internal string ReadScreenKeyboard(out bool done) {
            string typed = leftText;
            done = typed != null;
            leftText = null;
            if (screenKeyboard != null) {
                typed = screenKeyboard.text;
                done = screenKeyboard.done;
                if (done)
                    screenKeyboard = null;
            }
            return typed;
        }
    }
}
