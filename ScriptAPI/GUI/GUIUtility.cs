using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The state that all controls share. For each event the engine calls BeginGUI, then a script's GUI
    /// function, then EndGUI or EndGUIFromException.
    /// </summary>
    public static partial class GUIUtility {
        private static readonly GUISkin[] builtinSkins = new GUISkin[3];
        private static int skinMode;
        private static bool insideGUICall;

        /// <summary>The control that has captured the mouse between press and release; 0 for none.</summary>
        public static int capturedControl { get; set; }

        /// <summary>The script whose GUI function runs.</summary>
        internal static int currentScriptId { get; private set; }

        /// <summary>Whether a GUI element claimed the mouse in this event.</summary>
        public static bool mouseConsumed {
            get { return INTERNAL_CALL_GetMouseUsed(); }
            set { INTERNAL_CALL_SetMouseUsed(value); }
        }

        /// <summary>
        /// Whether a finger is there. Without one the mouse stays where the last was lifted, and with several it
        /// is between them. A finger on a window, which focuses it, touches nothing behind it.
        /// </summary>
        internal static bool IsTouched(Rect position) => IsTouched(position, GUIWindowRecord.currentId);
        internal static bool IsTouched(Rect position, int windowId) =>
            Input.GetMouseButton(0) && !Input.GetMouseButton(1) && GUI.focusedWindowId == windowId &&
            position.Contains(Event.current.mousePosition);

        /// <summary>The clipboard of text fields.</summary>
        public static extern string systemCopyBuffer {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        /// <summary>
        /// The engine calls this after each release: the control that held the mouse may have disappeared
        /// before it, and would block all others.
        /// </summary>
        internal static void ReleaseCapturedControl() { capturedControl = 0; }

        internal static void BeginGUI(Event evt, int skinMode, int instanceId, bool useLayout) {
            insideGUICall = true;
            GUIUtility.skinMode = skinMode;
            currentScriptId = instanceId;
            GUI.skin = null;
            Event.current = evt;
            GUI.ResetState();
            // A function that threw may have left some open.
            GUI.scrollViewStates.Clear();
            GUIClip.Begin(evt, evt.type);
            SelectIdList(instanceId, false, evt.type == EventType.Layout);
            if (useLayout)
                LayoutEngine.BeginScriptLayout(instanceId);
            GUI.changed = false;
        }

        internal static void EndGUI(bool layoutPass, bool windowPass) {
            try {
                if (layoutPass && Event.current.type == EventType.Layout)
                    LayoutEngine.EndScriptLayout();
                if (windowPass)
                    GUI.EndWindows();
                SelectIdList(currentScriptId, false, false);
                TakeKeyboardDirection();
                HandleTabKey();
                GUIClip.End(Event.current.type);
            } finally {
                LeaveGUI();
            }
        }

        /// <summary>
        /// Returns true if the exception came from AbortGUI. The engine reports all others.
        /// </summary>
        internal static bool EndGUIFromException(Exception ex) {
            LeaveGUI();
            GUIClip.EndThroughException();
            return IsAbort(ex);
        }

        /// <summary>Reports the exception and closes the groups that the window has left open.</summary>
        internal static void EndWindowFromException(Exception ex) {
            Event evt = Event.current;
            evt.mousePosition = GUIClip.GetAbsoluteMousePosition();
            GUIClip.Begin(evt, evt.type);
            LayoutEngine.CloseGroups();
            if (!IsAbort(ex))
                Debug.ReportException(ex);
        }

        private static bool IsAbort(Exception ex) =>
            ex is GUIAbortException || ex?.InnerException is GUIAbortException;

        internal static void LeaveGUI() { insideGUICall = false; }

        /// <summary>Ends the GUI function at once; the rest of it sees nothing of this event.</summary>
        public static void AbortGUI() { throw new GUIAbortException(); }

        public static void RequireGuiCall() {
            if (!insideGUICall)
                throw new ArgumentException("GUI functions can only be called from inside OnGUI.");
        }

        /// <summary>The skin that controls have until a script sets another one.</summary>
        internal static GUISkin BuiltinSkin() => BuiltinSkin(skinMode);

        internal static GUISkin BuiltinSkin(int index) {
            if (builtinSkins[0] == null) {
                int count = Application.isPlayer ? 1 : builtinSkins.Length;
                for (int i = 0; i < count; ++i)
                    builtinSkins[i] = INTERNAL_CALL_Internal_LoadSkin(i, typeof(GUISkin)) as GUISkin;
            }
            return builtinSkins[index];
        }

        /// <summary>Converts from the current group or window to screen space.</summary>
        public static Vector2 GuiToScreen(Vector2 guiPoint) => GUIClip.Unclip(guiPoint);
        public static Vector2 ScreenToGui(Vector2 screenPoint) => GUIClip.Clip(screenPoint);

        /// <summary>Rotates everything drawn afterwards about a GUI point; the angle is in degrees.</summary>
        public static void RotateGuiAround(float angle, Vector2 pivot) {
            Matrix4x4 matrix = GUI.matrix;
            // The pivot is in screen space, regardless of the current matrix.
            GUI.matrix = Matrix4x4.identity;
            Vector3 point = GuiToScreen(pivot);
            GUI.matrix = Around(point, Quaternion.Euler(0, 0, angle), Vector3.one) * matrix;
        }

        /// <summary>Scales everything drawn afterwards about the pivot.</summary>
        public static void ScaleGuiAround(Vector2 scale, Vector2 pivot) {
            Vector3 point = GuiToScreen(pivot);
            GUI.matrix =
                Around(point, Quaternion.identity, new Vector3(scale.x, scale.y, 1)) * GUI.matrix;
        }

        private static Matrix4x4 Around(Vector3 point, Quaternion rotation, Vector3 scale) =>
            Matrix4x4.TRS(point, rotation, scale) *
            Matrix4x4.TRS(-point, Quaternion.identity, Vector3.one);

        internal static void SetDidGUIWindowsEatLastEvent(bool value) =>
            INTERNAL_CALL_SetDidGUIWindowsEatLastEvent(value);

        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_Internal_LoadSkin(int index, Type type);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetMouseUsed();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetMouseUsed(bool value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetDidGUIWindowsEatLastEvent(bool value);
    }
}
