namespace OrvelEngine {
    // The phone has one keyboard, which serves one field after the other.
    public partial class TextEditor {
        private static TextEditor keyboardUser;

        private iPhoneKeyboard screenKeyboard;
        // What was typed here until the keyboard went to another field.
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

        /// <summary>What the keyboard shows; null when this field has none.</summary>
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
