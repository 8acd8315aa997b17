using System;

namespace OrvelEngine {
    // In the GUI each finger is a mouse of its own, which holds one button.
    public static partial class GUIUtility {
        private struct Finger {
            /// <summary>The control that it has pressed, or 0, and the window of that.</summary>
            public int control, windowId;
            /// <summary>In screen space.</summary>
            public Vector2 position;
        }

        // By the button.
        private static readonly Finger[] fingers = new Finger[3];
        private static int currentButton;

        /// <summary>
        /// The control that has captured the event's finger between press and release; 0 for none.
        /// </summary>
        public static int capturedControl {
            get { return fingers[currentButton].control; }
            set {
                fingers[currentButton].control = value;
                fingers[currentButton].windowId = GUIWindowRecord.currentId;
                if (value != 0 && IsPinched(value))
                    Array.Clear(fingers, 0, fingers.Length);
            }
        }
        internal static int capturingWindowId => fingers[currentButton].windowId;

        // Two fingers that come down on one control together mean what is behind it, such as a map.
        private static bool IsPinched(int control) =>
            Array.FindAll(fingers, finger => finger.control == control).Length > 1 &&
            Input.GetMouseButtonDown(0) && Input.GetMouseButtonDown(1);

        /// <summary>Whether any finger that has pressed the control is on it.</summary>
        internal static bool IsHeld(int control, Rect position) {
            foreach (Finger finger in fingers) {
                if (control != 0 && finger.control == control &&
                    position.Contains(GUIClip.Clip(finger.position)))
                    return true;
            }
            return false;
        }

        /// <summary>
        /// Whether a finger is there. Without one the mouse stays where the last was lifted. A finger on a
        /// window, which focuses it, touches nothing behind it.
        /// </summary>
        internal static bool IsTouched(Rect position) => IsTouched(position, GUIWindowRecord.currentId);
        internal static bool IsTouched(Rect position, int windowId) =>
            Input.GetMouseButton(0) && GUI.focusedWindowId == windowId &&
            position.Contains(Event.current.mousePosition);

        private static void SelectFinger(Event evt) {
            currentButton = evt.button;
            fingers[currentButton].position = evt.mousePosition;
        }

        /// <summary>
        /// The engine calls this after each release: the control that the finger had pressed may have disappeared
        /// before it.
        /// </summary>
        internal static void ReleaseCapturedControl(int button) { fingers[button] = new Finger(); }
    }
}
