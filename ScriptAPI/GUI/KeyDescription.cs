using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>Turns descriptions of keys, such as "^c" or "#page up", into key events.</summary>
    internal static class KeyDescription {
        private struct Key {
            public KeyCode code;
            public char character;
            public bool isFunctionKey;
        }

        private static readonly Dictionary<string, Key> keys = ListKeys();

        public static Event Parse(string description) {
            var result = new Event { type = EventType.KeyDown };
            int start = 0;
            for (; ; ++start) {
                Event.Modifiers modifier = ModifierFor(description[start]);
                if (modifier == 0)
                    break;
                result.modifiers |= modifier;
            }

            string name = description.Substring(start).ToLowerInvariant();
            Key key;
            if (keys.TryGetValue(name, out key))
                Fill(result, key);
            else
                FillFromCharacter(result, name);
            return result;
        }

        private static Event.Modifiers ModifierFor(char prefix) {
            switch (prefix) {
                case '#': return Event.Modifiers.Shift;
                case '^': return Event.Modifiers.Control;
                case '&': return Event.Modifiers.Alt;
                case '%': return Event.Modifiers.Command;
                default: return 0;
            }
        }

        private static void Fill(Event result, Key key) {
            result.keyCode = key.code;
            result.character = key.character;
            if (key.isFunctionKey)
                result.modifiers |= Event.Modifiers.FunctionKey;
        }

        private static void FillFromCharacter(Event result, string name) {
            if (name.Length != 1)
                Debug.LogAsError("No key is named \"" + name + "\".");
            result.keyCode = (KeyCode)name[0];
            result.character = result.modifiers == 0 ? name[0] : '\0';
        }

        private static Dictionary<string, Key> ListKeys() {
            var list = new Dictionary<string, Key>();
            for (int i = 0; i < 10; ++i)
                Add(list, "[" + i + "]", KeyCode.Keypad0 + i, (char)('0' + i));
            Add(list, "[.]", KeyCode.KeypadPeriod, '.');
            Add(list, "[/]", KeyCode.KeypadDivide, '/');
            Add(list, "[-]", KeyCode.KeypadMinus, '-');
            Add(list, "[+]", KeyCode.KeypadPlus, '+');
            Add(list, "[=]", KeyCode.KeypadEquals, '=');
            Add(list, "equals", KeyCode.KeypadEquals, '=');
            Add(list, "enter", KeyCode.KeypadEnter, '\n');

            AddFunctionKey(list, "up", KeyCode.UpArrow);
            AddFunctionKey(list, "down", KeyCode.DownArrow);
            AddFunctionKey(list, "left", KeyCode.LeftArrow);
            AddFunctionKey(list, "right", KeyCode.RightArrow);
            AddFunctionKey(list, "insert", KeyCode.Insert);
            AddFunctionKey(list, "home", KeyCode.Home);
            AddFunctionKey(list, "end", KeyCode.End);
            AddFunctionKey(list, "page up", KeyCode.PageUp);
            AddFunctionKey(list, "pgup", KeyCode.PageUp);
            AddFunctionKey(list, "page down", KeyCode.PageDown);
            AddFunctionKey(list, "pgdown", KeyCode.PageDown);
            AddFunctionKey(list, "backspace", KeyCode.Backspace);
            AddFunctionKey(list, "delete", KeyCode.Delete);
            for (int i = 0; i < 15; ++i)
                AddFunctionKey(list, "f" + (i + 1), KeyCode.F1 + i);

            Add(list, "tab", KeyCode.Tab, '\0');
            Add(list, "escape", KeyCode.Escape, '\0');
            Add(list, "return", KeyCode.Return, '\n');
            // Known by its character alone.
            Add(list, "space", KeyCode.None, ' ');
            return list;
        }

        private static void Add(Dictionary<string, Key> list, string name, KeyCode code, char character) =>
            list.Add(name, new Key { code = code, character = character });
        private static void AddFunctionKey(Dictionary<string, Key> list, string name, KeyCode code) =>
            list.Add(name, new Key { code = code, isFunctionKey = true });
    }
}
