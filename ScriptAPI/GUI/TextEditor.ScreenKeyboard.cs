using System;

namespace OrvelEngine {
    // The phone has one keyboard, which serves one field after the other.
    public partial class TextEditor {
        private static TextEditor keyboardUser;

        private iPhoneKeyboard screenKeyboard;
        // The keyboard's text when the field last read it or lost the keyboard; null once the field is done.
        private string typedText;
        // What the script passed in last.
        private string scriptText;
        private int readFrame;

        internal void OpenScreenKeyboard(string text) {
            LeaveScreenKeyboard();
            screenKeyboard =
                iPhoneKeyboard.Open(text, iPhoneKeyboardType.Default, true, multiline, isPassword);
            keyboardUser = this;
            typedText = text;
        }

        /// <summary>
        /// Before the keyboard serves somebody else, its field takes what was typed for it.
        /// </summary>
        internal static void LeaveScreenKeyboard() {
            if (keyboardUser != null && keyboardUser.screenKeyboard != null) {
                keyboardUser.typedText = keyboardUser.screenKeyboard.text;
                keyboardUser.screenKeyboard = null;
            }
            keyboardUser = null;
        }

        /// <summary>
        /// A field gets another id when a button appears before it, perhaps with the first letter that is
        /// typed. What is typed for a password goes only to a field at the same place.
        /// </summary>
        internal void TakeScreenKeyboard(TextEditor other) {
            if (other == this || other.typedText == null || other.isPassword && other.rect != rect)
                return;
            screenKeyboard = other.screenKeyboard;
            typedText = other.typedText;
            scriptText = other.scriptText;
            readFrame = other.readFrame;
            multiline = other.multiline;
            isPassword = other.isPassword;
            other.screenKeyboard = null;
            other.typedText = null;
            if (keyboardUser == other)
                keyboardUser = this;
        }

        /// <summary>
        /// A field of the next page may get the id of one that has the keyboard. What was typed for a
        /// password must not appear in a field that shows it.
        /// </summary>
        internal void SetKind(bool multiline, bool isPassword) {
            if (this.multiline != multiline || this.isPassword != isPassword) {
                if (screenKeyboard != null)
                    screenKeyboard.active = false;
                screenKeyboard = null;
                typedText = null;
            }
            this.multiline = multiline;
            this.isPassword = isPassword;
        }

        /// <summary>
        /// Returns what has been typed since the last call, or else the script's text. For a password, which
        /// the script gets only in the end, it is always what has been typed.
        /// </summary>
        internal string ReadScreenKeyboard(string text, int maxLength, out bool done) {
            // A script that keeps its old text may be waiting for the end, or for a whole number.
            bool isNewText = text != scriptText && text != GUI.Cut(typedText, maxLength);
            scriptText = text;
            done = screenKeyboard == null || screenKeyboard.done;
            if (typedText == null || done && isNewText) {
                screenKeyboard = null;
                typedText = null;
                done = false;
                return text;
            }

            string typed = screenKeyboard == null ? typedText : screenKeyboard.text;
            if (isNewText) {
                // It replaces the text that the script knew, but not the letters that came since. After a
                // pause it may be another field, for which nothing has been typed.
                bool isInUse = Time.frameCount <= readFrame + 1;
                string rest = isInUse && typed.StartsWith(typedText, StringComparison.Ordinal)
                    ? typed.Substring(typedText.Length)
                    : "";
                screenKeyboard.text = typed = text + rest;
                typedText = text;
            }
            readFrame = Time.frameCount;
            bool isNews = done || isPassword || typed != typedText;
            typedText = done ? null : typed;
            if (done)
                screenKeyboard = null;
            return isNews ? GUI.Cut(typed, maxLength) : text;
        }
    }
}
