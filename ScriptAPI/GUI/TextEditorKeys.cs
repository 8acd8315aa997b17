using System.Collections.Generic;
using static OrvelEngine.TextEditOperation;

namespace OrvelEngine {
    /// <summary>The key bindings of text fields.</summary>
    internal static class TextEditorKeys {
        private static Dictionary<Event, TextEditOperation> map;

        public static bool TryGet(Event key, out TextEditOperation operation) {
            if (map == null)
                FillKeyBindings();
            return map.TryGetValue(key, out operation);
        }

        private static void FillKeyBindings() {
            map = new Dictionary<Event, TextEditOperation>();
            BindKey("left", MoveLeft);
            BindKey("right", MoveRight);
            BindKey("up", MoveUp);
            BindKey("down", MoveDown);
            BindKey("#left", SelectLeft);
            BindKey("#right", SelectRight);
            BindKey("#up", SelectUp);
            BindKey("#down", SelectDown);
            BindKey("delete", Delete);
            BindKey("backspace", Backspace);
            // The platforms with these numbers have no command key.
            int platform = (int)Application.platform;
            if (platform == 2 || platform == 5)
                BindKeysWithoutCommand();
            else
                BindKeysWithCommand();
        }

        private static void BindKeysWithCommand() {
            BindKey("^left", MoveToVisualLineStart);
            BindKey("^right", MoveToVisualLineEnd);
            BindKey("&left", MoveWordLeft);
            BindKey("&right", MoveWordRight);
            BindKey("&up", MoveToPreviousParagraph);
            BindKey("&down", MoveToNextParagraph);
            BindKey("%left", MoveToVisualLineStart);
            BindKey("%right", MoveToVisualLineEnd);
            BindKey("%up", MoveToTextStart);
            BindKey("%down", MoveToTextEnd);
            BindKey("#home", SelectToTextStart);
            BindKey("#end", SelectToTextEnd);
            BindKey("#^left", ExtendToVisualLineStart);
            BindKey("#^right", ExtendToVisualLineEnd);
            BindKey("#^up", SelectToPreviousParagraph);
            BindKey("#^down", SelectToNextParagraph);
            BindKey("#&left", SelectWordLeft);
            BindKey("#&right", SelectWordRight);
            BindKey("#&up", SelectToPreviousParagraph);
            BindKey("#&down", SelectToNextParagraph);
            BindKey("#%left", ExtendToVisualLineStart);
            BindKey("#%right", ExtendToVisualLineEnd);
            BindKey("#%up", SelectToTextStart);
            BindKey("#%down", SelectToTextEnd);
            BindKey("%a", SelectAll);
            BindKey("%x", Cut);
            BindKey("%c", Copy);
            BindKey("%v", Paste);
            BindKey("^d", Delete);
            BindKey("^h", Backspace);
            BindKey("^b", MoveLeft);
            BindKey("^f", MoveRight);
            BindKey("^a", MoveToLineStart);
            BindKey("^e", MoveToLineEnd);
        }

        private static void BindKeysWithoutCommand() {
            BindKey("home", MoveToVisualLineStart);
            BindKey("end", MoveToVisualLineEnd);
            BindKey("^left", MoveToPreviousRunStart);
            BindKey("^right", MoveToNextRunStart);
            BindKey("^up", MoveToPreviousParagraph);
            BindKey("^down", MoveToNextParagraph);
            BindKey("#^left", SelectToPreviousRunStart);
            BindKey("#^right", SelectToNextRunStart);
            BindKey("#^up", SelectToPreviousParagraph);
            BindKey("#^down", SelectToNextParagraph);
            BindKey("#home", SelectToVisualLineStart);
            BindKey("#end", SelectToVisualLineEnd);
            BindKey("^a", SelectAll);
            BindKey("^x", Cut);
            BindKey("^c", Copy);
            BindKey("^v", Paste);
        }

        private static void BindKey(string key, TextEditOperation operation) =>
            map[Event.KeyboardEvent(key)] = operation;
    }
}
