using System;
using System.Collections.Generic;

namespace OrvelEngine {
    // The phone has one keyboard, which serves one field after the other.
    public partial class TextEditor {
        /// <summary>What is typed for a field, until the field has returned the finished text.</summary>
        private class Typing {
            /// <summary>Null once it serves another field.</summary>
            public iPhoneKeyboard keyboard;
            public bool multiline, isPassword;
            /// <summary>The keyboard's text when the field last read it or lost the keyboard.</summary>
            public string typed;
            // What the script last passed in, and what it got back.
            public string given, returned;
            public int readFrame;

            public string text => keyboard == null ? typed : keyboard.text;
            public bool IsKnown(string text) => text == given || text == returned;
        }

        private static TextEditor keyboardUser;

        private Typing typing;

        internal void OpenScreenKeyboard() {
            string text = shownText;
            typing = new Typing {
                keyboard = iPhoneKeyboard.Open(text, iPhoneKeyboardType.Default, true, multiline, isPassword),
                multiline = multiline, isPassword = isPassword, typed = text, given = scriptText,
                readFrame = Time.frameCount
            };
            keyboardUser = this;
        }

        /// <summary>
        /// Before the keyboard serves somebody else, its field takes what was typed for it.
        /// </summary>
        internal static void LeaveScreenKeyboard() {
            Typing typing = keyboardUser?.typing;
            if (typing != null && typing.keyboard != null) {
                typing.typed = typing.keyboard.text;
                typing.keyboard = null;
            }
            keyboardUser = null;
        }

        /// <summary>The script gets a password only in the end, but its field shows what has been typed.</summary>
        internal string shownText => isPassword && IsTypedInto(typing) ? typing.text : scriptText;

        // A field of the next page may get the id of one that has the keyboard. What was typed for a password must
        // not appear in a field that shows it.
        private bool IsTypedInto(Typing typing) =>
            typing != null && typing.multiline == multiline && typing.isPassword == isPassword;

        /// <summary>A text field in one event. Its editor may be that of another field in the next one.</summary>
        internal struct Field {
            public TextEditor editor;
            public string text;
        }

        /// <summary>
        /// Fields get other ids when controls before them come and go. The keyboard goes with its text; if the
        /// script has changed that as well, it stays with the field's place among the others.
        /// </summary>
        internal static void FollowField(List<Field> before, List<Field> now) {
            TextEditor user = keyboardUser;
            int index = before.FindIndex(field => field.editor == user);
            if (index == -1 || user.typing == null)
                return;
            // A script that refuses the new text still has the old one.
            TextEditor next = AreOthersUnchanged(before, now, index)
                                  ? now[index].editor
                                  : user.FindText(now, user.typing.returned) ??
                                        user.FindText(now, user.typing.given) ??
                                        (index < now.Count ? now[index].editor : null);
            if (next == null || next == user)
                return;
            next.typing = user.typing;
            user.typing = null;
            keyboardUser = next;
            if (GUIUtility.focusedControl == user.controlId)
                GUIUtility.focusedControl = next.controlId;
        }

        private TextEditor FindText(List<Field> fields, string text) {
            Predicate<Field> hasText = field => field.text == text && field.editor.IsTypedInto(typing);
            return fields.Exists(field => field.editor == this && hasText(field)) ? this
                                                                                  : fields.Find(hasText).editor;
        }

        // Another field may well have the text that the script has just taken out of this one.
        private static bool AreOthersUnchanged(List<Field> before, List<Field> now, int index) {
            if (before.Count != now.Count)
                return false;
            for (int i = 0; i < now.Count; ++i) {
                if (i != index && before[i].text != now[i].text)
                    return false;
            }
            return true;
        }

        /// <summary>
        /// Returns what has been typed since the last call, or else the script's text. A script that keeps its old
        /// text may be waiting for the end, or for a whole number.
        /// </summary>
        internal string TakeTypedText(int maxLength, out bool done) {
            done = false;
            if (typing == null)
                return scriptText;
            bool isOver = typing.keyboard == null || typing.keyboard.done;
            bool isNewText = !typing.IsKnown(scriptText);
            if (!IsTypedInto(typing) || isOver && isNewText) {
                if (!isOver)
                    typing.keyboard.active = false;
                typing = null;
                return scriptText;
            }

            string typed = typing.text;
            if (isNewText) {
                // It replaces the text that the script knew, but not the letters that came since. After a
                // pause it may be another field, for which nothing has been typed.
                bool isInUse = Time.frameCount <= typing.readFrame + 1;
                string rest = isInUse && typed.StartsWith(typing.typed, StringComparison.Ordinal)
                    ? typed.Substring(typing.typed.Length)
                    : "";
                typing.keyboard.text = typed = scriptText + rest;
                typing.typed = scriptText;
            }
            bool isNews = isOver || !isPassword && typed != typing.typed;
            string result = isNews ? GUI.Cut(typed, maxLength) : scriptText;
            typing.readFrame = Time.frameCount;
            typing.typed = typed;
            typing.given = scriptText;
            typing.returned = result;
            if (isOver)
                typing = null;
            done = isOver;
            return result;
        }
    }
}
