using System.Collections.Generic;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    // The tab key moves the keyboard focus from control to control, and from script to script.
    public static partial class GUIUtility {
        private const int Backwards = -1;
        private const int Forwards = 1;

        private static int focusedControlId;

        /// <summary>
        /// The control that gets keyboard input; 0 for none. Setting it notifies the states of the old and
        /// the new control.
        /// </summary>
        public static int focusedControl {
            get { return focusedControlId; }
            set {
                var loser = PeekControlState(typeof(IFocusListener), focusedControlId) as IFocusListener;
                if (loser != null)
                    loser.OnLoseFocus();
                focusedControlId = value;
                SetKeyboardScriptInstanceID(currentScriptId);
                var winner = PeekControlState(typeof(IFocusListener), value) as IFocusListener;
                if (winner != null)
                    winner.OnGainFocus();
            }
        }

        internal static bool TakesKeyboardFocus(FocusKind kind) =>
            kind != FocusKind.MouseOnly && kind != FocusKind.NonInteractive;

        /// <summary>
        /// Moves on from the control at that index, or from outside the list for -1. Past either end the
        /// focus goes to another script if passOn is set, and wraps around otherwise.
        /// </summary>
        internal static void MoveKeyboardFocus(int index, bool forward, bool passOn) {
            List<int> controls = currentIdList.keyboardControls;
            if (index == -1 && !forward)
                index = controls.Count;
            int next = forward ? index + 1 : index - 1;
            if (next >= 0 && next < controls.Count)
                focusedControl = controls[next];
            else if (passOn)
                INTERNAL_CALL_SetKeyboardDirection(forward ? Forwards : Backwards);
            else if (controls.Count > 0)
                focusedControl = controls[forward ? 0 : controls.Count - 1];
        }

        // Accepts the focus that another script has passed on.
        private static void TakeKeyboardDirection() {
            if (Event.current.type == EventType.Layout || !INTERNAL_CALL_CurrentScriptHasKeyboardFocus())
                return;
            int direction = INTERNAL_CALL_GetKeyboardDirection();
            // A script without controls lets the focus pass to the next one.
            if (direction == 0 || currentIdList.isEmpty)
                return;
            INTERNAL_CALL_SetKeyboardDirection(0);
            MoveKeyboardFocus(-1, direction == Forwards, true);
        }

        private static void HandleTabKey() {
            List<int> controls = currentIdList.keyboardControls;
            if (Event.current.type == EventType.Layout && controls.Count > 0)
                INTERNAL_CALL_SetHasKeyboardControl(true);
            // A focused window handles the key itself.
            if (!IsTabKey(Event.current) || GUI.focusedWindowId != GUI.NoWindow ||
                !INTERNAL_CALL_CurrentScriptHasKeyboardFocus())
                return;
            int index = controls.IndexOf(focusedControl);
            MoveKeyboardFocus(index == -1 ? controls.Count : index, !Event.current.shift, true);
            Event.current.Use();
        }

        /// <summary>The focus stays in the window.</summary>
        internal static void HandleTabKeyInWindow() {
            int index = currentIdList.keyboardControls.IndexOf(focusedControl);
            if (index != -1 && IsTabKey(Event.current))
                MoveKeyboardFocus(index, !Event.current.shift, false);
        }

        private static bool IsTabKey(Event evt) =>
            evt.type == EventType.KeyDown && evt.keyCode == KeyCode.Tab;

        internal static void SetKeyboardScriptInstanceID(int id) =>
            INTERNAL_CALL_SetKeyboardScriptInstanceID(id);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetHasKeyboardControl(bool value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetKeyboardDirection(int direction);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetKeyboardDirection();
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CurrentScriptHasKeyboardFocus();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetKeyboardScriptInstanceID(int id);
    }
}
