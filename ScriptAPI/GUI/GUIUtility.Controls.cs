using System;
using System.Collections.Generic;

namespace OrvelEngine {
    // Controls exist only while they are called. Their ids tie the calls of one control together.
    public static partial class GUIUtility {
        /// <summary>The id of every control that is called after the event was used.</summary>
        internal const int NoControl = -1;

        // Script ids and window ids may coincide, so each kind has its own table.
        private static readonly Dictionary<int, IDList> scriptIdLists = new Dictionary<int, IDList>();
        private static readonly Dictionary<int, IDList> windowIdLists = new Dictionary<int, IDList>();
        private static IDList currentIdList;

        private static readonly Dictionary<int, object> controlStates = new Dictionary<int, object>();
        private static readonly Dictionary<object, KeyboardFocusTarget> objectFocusTargets =
            new Dictionary<object, KeyboardFocusTarget>();
        private static object pendingFocusObject;

        /// <summary>
        /// The id of a control, the same in every event as long as the controls are called in the same order.
        /// </summary>
        public static int AllocateControlId(FocusKind kind) => AllocateControlId(0, kind);
        /// <summary>
        /// The hint identifies the kind of control, which keeps its id when controls of other kinds come and
        /// go.
        /// </summary>
        public static int AllocateControlId(int hint, FocusKind kind) {
            if (Event.current.type == EventType.Used)
                return NoControl;
            int id = currentIdList.NextId(hint);
            if (pendingFocusObject != null) {
                objectFocusTargets[pendingFocusObject] = new KeyboardFocusTarget(id);
                pendingFocusObject = null;
            }
            if (Event.current.type == EventType.Layout && TakesKeyboardFocus(kind))
                currentIdList.keyboardControls.Add(id);
            return id;
        }
        public static int AllocateControlId(ControlContent content, FocusKind kind) =>
            AllocateControlId(content.idHint, kind);

        /// <summary>
        /// Returns the object that a control keeps between events, creating it if necessary.
        /// </summary>
        public static object ControlState(Type type, int id) {
            object state;
            if (!controlStates.TryGetValue(id, out state) || state.GetType() != type)
                controlStates[id] = state = Activator.CreateInstance(type);
            return state;
        }

        /// <summary>Returns null if the control has no state of that type.</summary>
        public static object PeekControlState(Type type, int id) {
            object state;
            return controlStates.TryGetValue(id, out state) && type.IsInstanceOfType(state) ? state : null;
        }

        /// <summary>What is being typed stays with its text field if the field's id changes.</summary>
        internal static void NoteTextField(TextEditor editor) {
            EventType type = Event.current.rawType;
            if (type == EventType.Layout || type == EventType.Repaint)
                currentIdList.textFields.Add(new TextEditor.Field { editor = editor, text = editor.scriptText });
        }

        /// <summary>Ties the next control to an object, by which it can be given the focus.</summary>
        public static void BindNextControl(object obj) { pendingFocusObject = obj; }

        public static void FocusObjectControl(object obj) {
            KeyboardFocusTarget target;
            if (objectFocusTargets.TryGetValue(obj, out target) && target.controlId != focusedControl)
                target.ApplyFocus();
        }

        /// <summary>The engine calls this for a script that was destroyed.</summary>
        internal static void ForgetScript(int id) {
            IDList list;
            if (!scriptIdLists.TryGetValue(id, out list))
                return;
            foreach (int control in list.GetIds())
                controlStates.Remove(control);
            scriptIdLists.Remove(id);
            LayoutEngine.ForgetScript(id);
        }

        /// <summary>Selects and rewinds the id list of a script or window.</summary>
        internal static void SelectIdList(int id, bool isWindow, bool isLayoutEvent) {
            Dictionary<int, IDList> lists = isWindow ? windowIdLists : scriptIdLists;
            if (!lists.TryGetValue(id, out currentIdList))
                lists[id] = currentIdList = new IDList();
            LayoutEngine.SelectLayoutState(id, isWindow);
            currentIdList.Rewind(isLayoutEvent);
        }
    }
}
