using System;
using System.Collections.Generic;

namespace OrvelEngine {
    // The phone has one keyboard, which serves one field after the other.
    public partial class TextEditor {
        /// <summary>What is typed for a field, until the field has returned the finished text.</summary>
        private class Typing {
            public iPhoneKeyboard keyboard;
            public bool multiline, isPassword;
            /// <summary>The keyboard's text when the field last read it.</summary>
            public string typed;
            /// <summary>What the script has been told of it.</summary>
            public string told;
            // What the script last passed in, and what it got back.
            public string given, returned;
            public int readFrame;

            public bool IsKnown(string text) => text == given || text == returned;
        }

        // A field misses a frame when other controls before it come or go.
        private const int LongestAbsenceInFrames = 2;

        private static TextEditor keyboardUser;

        private Typing typing;

        internal void OpenScreenKeyboard() {
            string text = shownText;
            typing = new Typing {
                keyboard = iPhoneKeyboard.Open(text, iPhoneKeyboardType.Default, true, multiline, isPassword),
                multiline = multiline, isPassword = isPassword, typed = text, told = scriptText,
                given = scriptText, readFrame = Time.frameCount
            };
            keyboardUser = this;
        }

        /// <summary>The engine calls this in each frame in which the keyboard is open.</summary>
        internal static void CloseKeyboardWithoutField() {
            Typing typing = keyboardUser?.typing;
            if (typing == null || Time.frameCount <= typing.readFrame + LongestAbsenceInFrames)
                return;
            // A script may have shown another instance.
            if (typing.keyboard.isShown)
                typing.keyboard.active = false;
            keyboardUser.typing = null;
            keyboardUser = null;
        }

        /// <summary>
        /// The script gets a password only when the user turns to something else, but its field shows what has been
        /// typed.
        /// </summary>
        internal string shownText => isPassword && IsTypedInto(typing) ? typing.keyboard.text : scriptText;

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
        /// Fields get other ids when controls before them come and go. If the others have their old texts, the
        /// keyboard stays with the field's place among them, whatever the script has made of its text; else it
        /// goes with the text.
        /// </summary>
        internal static void FollowField(List<Field> before, List<Field> now) {
            TextEditor user = keyboardUser;
            int index = before.FindIndex(field => field.editor == user);
            if (index == -1 || user.typing == null)
                return;
            bool sameAbove = HaveSameTexts(before, now, 0, index);
            // Counted from the last field if some have come or gone above.
            int place = sameAbove ? index : now.Count - (before.Count - index);
            TextEditor next = place >= 0 && place < now.Count ? now[place].editor : null;
            bool areOthersSame = before.Count == now.Count && sameAbove &&
                                 HaveSameTexts(before, now, index + 1, now.Count);
            // A script that refuses the new text still has the old one.
            if (!areOthersSame)
                next = user.FindText(now, next, user.typing.returned) ??
                       user.FindText(now, next, user.typing.given) ?? next;
            if (next == null || next == user)
                return;
            next.typing = user.typing;
            user.typing = null;
            keyboardUser = next;
            if (GUIUtility.focusedControl == user.controlId)
                GUIUtility.focusedControl = next.controlId;
        }

        private static bool HaveSameTexts(List<Field> before, List<Field> now, int start, int end) {
            for (int i = start; i < end; ++i) {
                if (i >= now.Count || before[i].text != now[i].text)
                    return false;
            }
            return true;
        }

        // Several fields may have the text, such as none at all.
        private TextEditor FindText(List<Field> fields, TextEditor preferred, string text) {
            Predicate<Field> hasText = field => field.text == text && field.editor.IsTypedInto(typing);
            return fields.Exists(field => field.editor == preferred && hasText(field))
                       ? preferred
                       : fields.Find(hasText).editor;
        }

        // It may be a button that needs the password beside it.
        private bool isAnotherControlPressed =>
            GUIUtility.capturedControl != 0 && GUIUtility.capturedControl != controlId;

        /// <summary>
        /// Returns what has been typed since the script was last told, or else the script's text. A script that
        /// keeps its old text may be waiting for the end, or for a whole number.
        /// </summary>
        internal string TakeTypedText(int maxLength, out bool done) {
            done = false;
            if (typing == null)
                return scriptText;
            bool isOver = !typing.keyboard.isShown;
            bool isNewText = !typing.IsKnown(scriptText);
            if (!IsTypedInto(typing) || isOver && isNewText) {
                if (!isOver)
                    typing.keyboard.active = false;
                typing = null;
                return scriptText;
            }

            string typed = typing.keyboard.text;
            if (isNewText) {
                // It replaces the text that the script knew, but not the letters that came since. After a
                // pause it may be another field, for which nothing has been typed.
                bool isInUse = Time.frameCount <= typing.readFrame + 1;
                string rest = isInUse && typed.StartsWith(typing.typed, StringComparison.Ordinal)
                    ? typed.Substring(typing.typed.Length)
                    : "";
                typing.keyboard.text = typed = scriptText + rest;
                typing.told = scriptText;
            }
            bool mayTell = !isPassword || isAnotherControlPressed;
            bool isNews = isOver || mayTell && typed != typing.told;
            typing.told = mayTell ? typed : scriptText;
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
