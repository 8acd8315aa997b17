namespace OrvelEngine {
    // Text fields. In the player a tap on one brings up the keyboard. Editing them in place, by keys, is the half
    // that only tests run.
    public static partial class GUI {
        internal const int NoLimit = -1;

        /// <summary>Returns the edited text: pass that in the next call.</summary>
        public static string TextField(Rect position, string text) =>
            TextField(position, text, NoLimit, skin.textField);
        public static string TextField(Rect position, string text, int maxLength) =>
            TextField(position, text, maxLength, skin.textField);
        public static string TextField(Rect position, string text, GUIStyle style) =>
            TextField(position, text, NoLimit, style);
        public static string TextField(Rect position, string text, int maxLength, GUIStyle style) =>
            TextField(position, ControlContent.SharedText(text), false, maxLength, style);
        public static string TextField(Rect position, ControlContent content, int maxLength,
                                       GUIStyle style) =>
            TextField(position, ControlContent.SharedTextImage(content.text, content.image), false, maxLength,
                      style);

        /// <summary>A text field of several lines.</summary>
        public static string TextArea(Rect position, string text) =>
            TextArea(position, text, NoLimit, skin.textArea);
        public static string TextArea(Rect position, string text, int maxLength) =>
            TextArea(position, text, maxLength, skin.textArea);
        public static string TextArea(Rect position, string text, GUIStyle style) =>
            TextArea(position, text, NoLimit, style);
        public static string TextArea(Rect position, string text, int maxLength, GUIStyle style) =>
            TextField(position, ControlContent.SharedText(text), true, maxLength, style);

        private static string TextField(Rect position, ControlContent content, bool multiline, int maxLength,
                                        GUIStyle style) {
            int id = GUIUtility.AllocateControlId(FocusKind.KeyboardFocusable);
            HandleTextField(position, id, content, multiline, maxLength, style);
            return content.text;
        }

        /// <summary>
        /// Shows the mask character in place of each character. On the phone the new password is returned
        /// once the keyboard has closed, or another control is pressed.
        /// </summary>
        public static string PasswordField(Rect position, string password, char maskChar) =>
            PasswordField(position, password, maskChar, NoLimit, skin.textField);
        public static string PasswordField(Rect position, string password, char maskChar, int maxLength) =>
            PasswordField(position, password, maskChar, maxLength, skin.textField);
        public static string PasswordField(Rect position, string password, char maskChar, GUIStyle style) =>
            PasswordField(position, password, maskChar, NoLimit, style);
        public static string PasswordField(Rect position, string password, char maskChar, int maxLength,
                                           GUIStyle style) {
            password = password ?? "";
            bool isMasked = IsPasswordMasked();
            ControlContent content = ControlContent.SharedText(PasswordDisplayText(password, maskChar));
            int id = GUIUtility.AllocateControlId(FocusKind.KeyboardFocusable);
            HandleTextField(position, id, content, false, maxLength, style, password, maskChar);
            return isMasked ? password : content.text;
        }

        /// <summary>Keys edit the password itself; drawing and the mouse work on its mask.</summary>
        internal static string PasswordDisplayText(string password, char maskChar) =>
            IsPasswordMasked() ? Mask(password, maskChar) : password;
        private static bool IsPasswordMasked() {
            EventType type = Event.current.rawType;
            return type == EventType.Repaint || type == EventType.MouseDown || type == EventType.MouseDrag;
        }
        private static string Mask(string text, char maskChar) =>
            new string(maskChar, text == null ? 0 : text.Length);

        /// <summary>Changes the content's text in place.</summary>
        internal static void HandleTextField(Rect position, int id, ControlContent content, bool multiline,
                                             int maxLength, GUIStyle style) =>
            HandleTextField(position, id, content, multiline, maxLength, style, null, '\0');

        // The password is null for an ordinary field.
        private static void HandleTextField(Rect position, int id, ControlContent content, bool multiline,
                                            int maxLength, GUIStyle style, string password, char maskChar) {
            GUIUtility.RequireGuiCall();
            if (content.text == null)
                content.text = "";
            var editor = (TextEditor)GUIUtility.ControlState(typeof(TextEditor), id);
            editor.content.text = content.text;
            editor.scriptText = password ?? content.text;
            editor.StoreBackup();
            editor.rect = position;
            editor.style = style;
            editor.multiline = multiline;
            editor.isPassword = password != null;
            editor.controlId = id;
            editor.ClampIndices();
            GUIUtility.NoteTextField(editor);

            if (Application.isPlayer)
                EditWithScreenKeyboard(editor, content, maxLength, maskChar);
            else
                EditInPlace(editor, content, maxLength);
        }

        private static void EditWithScreenKeyboard(TextEditor editor, ControlContent content, int maxLength,
                                                   char maskChar) {
            Event evt = Event.current;
            if (evt.rawType == EventType.Ignore) {
                bool done;
                content.text = editor.TakeTypedText(maxLength, out done);
                changed |= done;
                // Other controls may come or go with the new text, so the rest of the script sees a used event.
                if (done || content.text != editor.scriptText)
                    evt.Use();
            } else if (evt.type == EventType.Repaint) {
                if (editor.isPassword)
                    content.text = Mask(editor.shownText, maskChar);
                editor.style.Draw(editor.rect, content, editor.controlId, false);
            } else if (HoldMouse(editor.rect, editor.controlId) == EventType.MouseDown) {
                editor.OpenScreenKeyboard();
            }
        }

        private static void EditInPlace(TextEditor editor, ControlContent content, int maxLength) {
            Event evt = Event.current;
            int id = editor.controlId;
            bool isFocused = GUIUtility.focusedControl == id;
            if (evt.type == EventType.Repaint) {
                if (isFocused)
                    editor.DrawWithCursor();
                else
                    editor.style.Draw(editor.rect, content, id, false);
            } else if (evt.type == EventType.KeyDown) {
                if (!isFocused || !editor.HandleKeyEvent(evt) && !TypeCharacter(editor, evt))
                    return;
                changed = true;
                content.text = Cut(editor.content.text, maxLength);
                evt.Use();
            } else {
                int clicks = evt.clickCount;
                EventType type = HoldMouse(editor.rect, id);
                if (type == EventType.MouseDown)
                    PlaceCursor(editor, clicks);
                else if (type == EventType.MouseDrag)
                    editor.ExtendSelectionToPoint(evt.mousePosition);
            }
        }

        // Captures and releases the mouse. Returns the event's type if the field used it, else Ignore.
        private static EventType HoldMouse(Rect position, int id) {
            Event evt = Event.current;
            EventType type = evt.GetTypeForControl(id);
            if (type == EventType.MouseDown && position.Contains(evt.mousePosition)) {
                GUIUtility.capturedControl = id;
                GUIUtility.focusedControl = id;
            } else if (type != EventType.MouseUp && type != EventType.MouseDrag ||
                       GUIUtility.capturedControl != id) {
                return EventType.Ignore;
            }
            if (type == EventType.MouseUp)
                GUIUtility.capturedControl = 0;
            evt.Use();
            return type;
        }

        private static void PlaceCursor(TextEditor editor, int clicks) {
            editor.PlaceCursorAtPoint(Event.current.mousePosition);
            if (clicks == 2 && skin.settings.doubleClickSelectsWord)
                editor.SelectWordAtCursor();
            if (clicks == 3 && skin.settings.tripleClickSelectsLine)
                editor.SelectLineAtCursor();
        }

        private static bool TypeCharacter(TextEditor editor, Event evt) {
            char c = evt.character;
            // Tab goes to the next control.
            if (evt.keyCode == KeyCode.Tab || c == '\t' || c == '\n' && !editor.multiline)
                return false;
            Font font = editor.style.font ? editor.style.font : skin.font;
            if (c != '\n' && !(font ? font.HasCharacter(c) : c >= ' '))
                return false;
            editor.Insert(c);
            return true;
        }

        internal static string Cut(string text, int maxLength) =>
            maxLength >= 0 && text != null && text.Length > maxLength ? text.Substring(0, maxLength) : text;
    }
}
