using System;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// A window outlives the GUI functions that declare it: the engine's GUI pass runs it before or after
    /// them.
    /// </summary>
    internal class GUIWindowRecord {
        public static readonly Dictionary<int, GUIWindowRecord> windows =
            new Dictionary<int, GUIWindowRecord>();
        /// <summary>The window whose function runs.</summary>
        public static GUIWindowRecord current { get; private set; }
        public static int currentId => current == null ? GUI.NoWindow : current.id;

        public readonly int id;
        public readonly ControlContent title = new ControlContent();
        public GUIStyle style;
        public WindowCallback windowFunction;
        public Rect rect;
        /// <summary>Smaller is nearer to the front.</summary>
        public int depth;
        /// <summary>A script has declared the window since the last layout event began.</summary>
        public bool declared;
        /// <summary>Set once per layout event, so that a window may declare itself or its parent.</summary>
        public bool laidOut;
        /// <summary>Automatic layout has set the size, which holds until the next layout event.</summary>
        public bool sizedByLayout;
        /// <summary>The user has dragged the window, which overrides the next declaration.</summary>
        public bool moved;

        // The GUI state at the time the window was declared.
        private GUISkin skin;
        private Color color, backgroundColor, contentColor;
        public Matrix4x4 matrix { get; private set; }
        private bool enabled;

        public GUIWindowRecord(int id) { this.id = id; }

        public static GUIWindowRecord Get(int id) {
            GUIWindowRecord record;
            if (!windows.TryGetValue(id, out record))
                Debug.LogAsError("There is no GUI window " + id + ".");
            return record;
        }

        public void KeepGUIState() {
            skin = GUI.skin;
            color = GUI.color;
            backgroundColor = GUI.backgroundColor;
            contentColor = GUI.contentColor;
            matrix = GUI.matrix;
            enabled = GUI.enabled;
        }

        public void ApplyGUIState() {
            GUI.skin = skin;
            GUI.color = color;
            GUI.backgroundColor = backgroundColor;
            GUI.contentColor = contentColor;
            GUI.matrix = matrix;
            GUI.enabled = enabled;
        }

        /// <summary>An exception ends only this function: the other windows belong to other scripts.</summary>
        public void RunFunction() {
            GUIUtility.SelectIdList(id, true, Event.current.type == EventType.Layout);
            current = this;
            GUIClip.Push(rect);
            try {
                GUIStyle.showKeyboardFocus = GUI.focusedWindowId == id;
                GUI.changed = false;
                windowFunction(id);
                GUIClip.Pop(Event.current, Event.current.type);
            } catch (Exception exception) {
                GUIUtility.EndWindowFromException(exception);
            } finally {
                GUIStyle.showKeyboardFocus = true;
                current = null;
            }
        }
    }
}
