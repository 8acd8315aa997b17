using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// The ids of the controls of one script or window, in the order in which they first asked for them.
    /// </summary>
    internal class IDList {
        private struct Entry {
            public int hint;
            public int id;
        }

        // Ids are never reused, so a state stored under an id always belongs to the same control.
        private static int nextControlId = 1;

        /// <summary>The controls that take keyboard input, as of the last layout event.</summary>
        public readonly List<int> keyboardControls = new List<int>();
        private readonly List<Entry> entries = new List<Entry>();
        private int cursor;

        /// <summary>The text fields that the layout event or repaint in progress has called.</summary>
        public List<TextEditor.Field> textFields { get; private set; } = new List<TextEditor.Field>();
        private List<TextEditor.Field> previousTextFields = new List<TextEditor.Field>();

        public bool isEmpty => entries.Count == 0;

        public IEnumerable<int> GetIds() => entries.ConvertAll(entry => entry.id);

        /// <summary>
        /// Returns the id of the next entry with that hint. Skipped entries belong to controls that are
        /// absent in this event.
        /// </summary>
        public int NextId(int hint) {
            for (int i = cursor; i < entries.Count; ++i) {
                if (entries[i].hint == hint) {
                    cursor = i + 1;
                    return entries[i].id;
                }
            }
            entries.Add(new Entry { hint = hint, id = nextControlId++ });
            cursor = entries.Count;
            return entries[cursor - 1].id;
        }

        public void Rewind(bool isLayoutEvent) {
            cursor = 0;
            if (textFields.Count > 0) {
                TextEditor.FollowField(previousTextFields, textFields);
                List<TextEditor.Field> unused = previousTextFields;
                previousTextFields = textFields;
                textFields = unused;
                textFields.Clear();
            }
            if (isLayoutEvent)
                keyboardControls.Clear();
        }
    }
}
