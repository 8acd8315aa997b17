using System;

namespace OrvelEngine {
    /// <summary>
    /// What a text field remembers from one event to the next: cursor, selection and the open keyboard. The
    /// text itself comes from the script each time. GUIUtility.ControlState has that of the focused control.
    /// </summary>
    public partial class TextEditor : IFocusListener {
        public readonly ControlContent content = new ControlContent();
        public GUIStyle style;
        public Rect rect;
        public int controlId;
        public bool multiline;
        /// <summary>A password is never put into the copy buffer, which every script can read.</summary>
        internal bool isPassword;
        /// <summary>What the script passed in last: for a password, not its mask.</summary>
        internal string scriptText;

        /// <summary>Between 0 and the length of the text.</summary>
        public int cursorIndex;
        /// <summary>The other end of the selection; nothing is selected when it is at the cursor.</summary>
        public int selectionIndex;

        private string backupText;
        private int backupCursorIndex;
        private int backupSelectionIndex;

        private string text { get { return content.text; } set { content.text = value; } }
        private int selectionStart => Math.Min(cursorIndex, selectionIndex);
        private int selectionEnd => Math.Max(cursorIndex, selectionIndex);
        public bool hasSelection => cursorIndex != selectionIndex;

        public void OnGainFocus() {
            if (multiline)
                CollapseTo(0);
            else
                SelectAll();
        }
        public void OnLoseFocus() {}

        /// <summary>Returns true if the key is bound to an operation, even if that changed nothing.</summary>
        public bool HandleKeyEvent(Event e) {
            Event.Modifiers modifiers = e.modifiers;
            e.modifiers &= ~Event.Modifiers.Modifier32;
            TextEditOperation operation;
            bool isBound = TextEditorKeys.TryGet(e, out operation);
            if (isBound)
                RunEditOperation(operation);
            e.modifiers = modifiers;
            return isBound;
        }

        /// <summary>Whether the text was changed.</summary>
        public bool RunEditOperation(TextEditOperation operation) {
            switch (operation) {
                case TextEditOperation.MoveLeft: MoveLeft(); break;
                case TextEditOperation.MoveRight: MoveRight(); break;
                case TextEditOperation.MoveUp: MoveUp(); break;
                case TextEditOperation.MoveDown: MoveDown(); break;
                case TextEditOperation.MoveToLineStart: MoveToLineStart(); break;
                case TextEditOperation.MoveToLineEnd: MoveToLineEnd(); break;
                case TextEditOperation.MoveToTextStart: MoveToTextStart(); break;
                case TextEditOperation.MoveToTextEnd: MoveToTextEnd(); break;
                case TextEditOperation.MoveToVisualLineStart: MoveToVisualLineStart(); break;
                case TextEditOperation.MoveToVisualLineEnd: MoveToVisualLineEnd(); break;
                case TextEditOperation.MoveWordLeft: MoveWordLeft(); break;
                case TextEditOperation.MoveWordRight: MoveWordRight(); break;
                case TextEditOperation.MoveToNextParagraph: MoveToNextParagraph(); break;
                case TextEditOperation.MoveToPreviousParagraph: MoveToPreviousParagraph(); break;
                case TextEditOperation.MoveToNextRunStart: MoveToNextRunStart(); break;
                case TextEditOperation.MoveToPreviousRunStart: MoveToPreviousRunStart(); break;
                case TextEditOperation.SelectLeft: SelectLeft(); break;
                case TextEditOperation.SelectRight: SelectRight(); break;
                case TextEditOperation.SelectUp: SelectUp(); break;
                case TextEditOperation.SelectDown: SelectDown(); break;
                case TextEditOperation.SelectToTextStart: SelectToTextStart(); break;
                case TextEditOperation.SelectToTextEnd: SelectToTextEnd(); break;
                case TextEditOperation.ExtendToVisualLineStart: ExtendToVisualLineStart(); break;
                case TextEditOperation.ExtendToVisualLineEnd: ExtendToVisualLineEnd(); break;
                case TextEditOperation.SelectToVisualLineStart: SelectToVisualLineStart(); break;
                case TextEditOperation.SelectToVisualLineEnd: SelectToVisualLineEnd(); break;
                case TextEditOperation.SelectWordLeft: SelectWordLeft(); break;
                case TextEditOperation.SelectWordRight: SelectWordRight(); break;
                case TextEditOperation.SelectToPreviousRunStart: SelectToPreviousRunStart(); break;
                case TextEditOperation.SelectToNextRunStart: SelectToNextRunStart(); break;
                case TextEditOperation.SelectToPreviousParagraph: SelectToPreviousParagraph(); break;
                case TextEditOperation.SelectToNextParagraph: SelectToNextParagraph(); break;
                case TextEditOperation.Delete: return Delete();
                case TextEditOperation.Backspace: return Backspace();
                case TextEditOperation.Cut: return Cut();
                case TextEditOperation.Copy: Copy(); break;
                case TextEditOperation.Paste: return Paste();
                case TextEditOperation.SelectAll: SelectAll(); break;
                case TextEditOperation.SelectNone: SelectNone(); break;
                default: Debug.Log("Text fields don't know the operation " + operation); break;
            }
            return false;
        }

        public void Insert(char c) => ReplaceSelection(c.ToString());

        public void ReplaceSelection(string s) {
            DeleteSelection();
            text = text.Insert(cursorIndex, s);
            CollapseTo(cursorIndex + s.Length);
        }

        public bool DeleteSelection() {
            ClampIndices();
            if (!hasSelection)
                return false;
            text = text.Remove(selectionStart, selectionEnd - selectionStart);
            CollapseTo(selectionStart);
            return true;
        }

        public bool Delete() {
            if (DeleteSelection())
                return true;
            if (cursorIndex == text.Length)
                return false;
            text = text.Remove(cursorIndex, 1);
            return true;
        }

        public bool Backspace() {
            if (DeleteSelection())
                return true;
            if (cursorIndex == 0)
                return false;
            text = text.Remove(cursorIndex - 1, 1);
            CollapseTo(cursorIndex - 1);
            return true;
        }

        public bool Cut() {
            Copy();
            return !isPassword && DeleteSelection();
        }
        public void Copy() {
            if (hasSelection && !isPassword)
                GUIUtility.systemCopyBuffer = text.Substring(selectionStart, selectionEnd - selectionStart);
        }
        public bool Paste() {
            string copied = GUIUtility.systemCopyBuffer;
            if (copied == "")
                return false;
            ReplaceSelection(copied);
            return true;
        }

        public void SelectAll() => Select(text.Length, 0);
        public void SelectNone() => CollapseTo(cursorIndex);

        /// <summary>
        /// For a double click: selects the run of letters, symbols or spaces at the cursor.
        /// </summary>
        public void SelectWordAtCursor() {
            if (text == "")
                return;
            int index = Math.Min(cursorIndex, text.Length - 1);
            Select(FindClassRunEnd(index, -1), FindClassRunEnd(index, 1));
        }

        /// <summary>For a triple click: selects the line with its line break.</summary>
        public void SelectLineAtCursor() =>
            Select(LineStart(cursorIndex), Math.Min(LineEnd(cursorIndex) + 1, text.Length));

        /// <summary>Saves the state that Undo restores. The field calls it in every event.</summary>
        public void StoreBackup() {
            backupText = text;
            backupCursorIndex = cursorIndex;
            backupSelectionIndex = selectionIndex;
        }
        public void Undo() {
            text = backupText;
            cursorIndex = backupCursorIndex;
            selectionIndex = backupSelectionIndex;
        }

        /// <summary>The script may have shortened the text.</summary>
        public void ClampIndices() {
            cursorIndex = Mathf.Clamp(cursorIndex, 0, text.Length);
            selectionIndex = Mathf.Clamp(selectionIndex, 0, text.Length);
        }

        public void DrawWithCursor() =>
            style.DrawWithTextSelection(rect, content, controlId, cursorIndex, selectionIndex);
    }
}
