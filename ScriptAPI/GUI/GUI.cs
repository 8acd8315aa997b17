using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Controls for OnGUI. A control is a function: a script calls it in every event with its rectangle and
    /// content, and it returns what the user did.
    /// </summary>
    public static partial class GUI {
        // Hints let a control keep its id when controls of other kinds appear or disappear before it.
        private static readonly int boxHint = "Box".GetHashCode();
        private static readonly int buttonHint = "Button".GetHashCode();
        private static readonly int repeatButtonHint = "RepeatButton".GetHashCode();
        private static readonly int toggleHint = "Toggle".GetHashCode();

        private static GUISkin currentSkin;
        private static Color currentColor = Color.white;
        private static Color currentBackgroundColor = Color.white;
        private static Color currentContentColor = Color.white;
        private static bool isEnabled = true;

        /// <summary>Called after every change of the skin.</summary>
        public static GUICallback skinChanged;

        /// <summary>The skin of the controls that follow; null selects the built-in one.</summary>
        public static GUISkin skin {
            get {
                GUIUtility.RequireGuiCall();
                return currentSkin;
            }
            set {
                GUIUtility.RequireGuiCall();
                currentSkin = value == null ? GUIUtility.BuiltinSkin() : value;
                currentSkin.MakeCurrent();
                if (skinChanged != null)
                    skinChanged();
            }
        }

        /// <summary>Tints all that is drawn.</summary>
        public static Color color {
            get { return currentColor; }
            set {
                currentColor = value;
                Internal_UpdateColors();
            }
        }
        public static Color backgroundColor {
            get { return currentBackgroundColor; }
            set {
                currentBackgroundColor = value;
                Internal_UpdateColors();
            }
        }
        /// <summary>Tints text and images.</summary>
        public static Color contentColor {
            get { return currentContentColor; }
            set {
                currentContentColor = value;
                Internal_UpdateColors();
            }
        }

        /// <summary>Whether the user has changed the value of a control in this event.</summary>
        public static bool changed { get; set; }

        /// <summary>While this is false, controls are drawn half transparent and ignore input.</summary>
        public static bool enabled {
            get { return isEnabled; }
            set {
                isEnabled = value;
                INTERNAL_CALL_Internal_SetEnabled(value);
            }
        }

        /// <summary>Scripts with a smaller depth draw over those with a greater one.</summary>
        public static extern int depth { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        /// <summary>
        /// Transforms everything that is drawn, and the areas that respond to touches with it.
        /// </summary>
        public static Matrix4x4 matrix {
            get { return GUIClip.GetMatrix(); }
            set { GUIClip.SetMatrix(Event.current, Event.current.type, value); }
        }

        /// <summary>Always empty: nothing hovers over a touch screen.</summary>
        public static string tooltip => "";

        internal static void ResetState() {
            currentColor = currentBackgroundColor = currentContentColor = Color.white;
            enabled = true;
            Internal_UpdateColors();
        }

        /// <summary>Names the next control, so that it can be given the keyboard focus.</summary>
        public static void NameNextControl(string name) => GUIUtility.BindNextControl(name);
        public static void FocusNamedControl(string name) => GUIUtility.FocusObjectControl(name);

        public static void Label(Rect position, string text) =>
            Label(position, ControlContent.SharedText(text), skin.label);
        public static void Label(Rect position, Texture image) =>
            Label(position, ControlContent.SharedImage(image), skin.label);
        public static void Label(Rect position, ControlContent content) =>
            Label(position, content, skin.label);
        public static void Label(Rect position, string text, GUIStyle style) =>
            Label(position, ControlContent.SharedText(text), style);
        public static void Label(Rect position, Texture image, GUIStyle style) =>
            Label(position, ControlContent.SharedImage(image), style);
        public static void Label(Rect position, ControlContent content, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            if (Event.current.type == EventType.Repaint)
                style.Draw(position, content, false, false, false, false);
        }

        public static void Box(Rect position, string text) =>
            Box(position, ControlContent.SharedText(text), skin.box);
        public static void Box(Rect position, Texture image) =>
            Box(position, ControlContent.SharedImage(image), skin.box);
        public static void Box(Rect position, ControlContent content) => Box(position, content, skin.box);
        public static void Box(Rect position, string text, GUIStyle style) =>
            Box(position, ControlContent.SharedText(text), style);
        public static void Box(Rect position, Texture image, GUIStyle style) =>
            Box(position, ControlContent.SharedImage(image), style);
        public static void Box(Rect position, ControlContent content, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(boxHint, FocusKind.NonInteractive);
            if (Event.current.type == EventType.Repaint)
                style.Draw(position, content, id);
        }

        /// <summary>Returns true once, when a press that began on the button is released on it.</summary>
        public static bool Button(Rect position, string text) =>
            Button(position, ControlContent.SharedText(text), skin.button);
        public static bool Button(Rect position, Texture image) =>
            Button(position, ControlContent.SharedImage(image), skin.button);
        public static bool Button(Rect position, ControlContent content) =>
            Button(position, content, skin.button);
        public static bool Button(Rect position, string text, GUIStyle style) =>
            Button(position, ControlContent.SharedText(text), style);
        public static bool Button(Rect position, Texture image, GUIStyle style) =>
            Button(position, ControlContent.SharedImage(image), style);
        public static bool Button(Rect position, ControlContent content, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(buttonHint, FocusKind.MouseOnly);
            EventType type = Event.current.GetTypeForControl(id);
            if (type == EventType.MouseDrag && GUIUtility.capturedControl == id)
                Event.current.Use();
            if (type == EventType.Repaint)
                style.Draw(position, content, id);
            return IsClicked(position, id, type);
        }

        /// <summary>Returns true in every frame while the button is held, and on its release.</summary>
        public static bool RepeatButton(Rect position, string text) =>
            RepeatButton(position, ControlContent.SharedText(text), skin.button);
        public static bool RepeatButton(Rect position, Texture image) =>
            RepeatButton(position, ControlContent.SharedImage(image), skin.button);
        public static bool RepeatButton(Rect position, ControlContent content) =>
            RepeatButton(position, content, skin.button);
        public static bool RepeatButton(Rect position, string text, GUIStyle style) =>
            RepeatButton(position, ControlContent.SharedText(text), style);
        public static bool RepeatButton(Rect position, Texture image, GUIStyle style) =>
            RepeatButton(position, ControlContent.SharedImage(image), style);
        public static bool RepeatButton(Rect position, ControlContent content, GUIStyle style) =>
            RepeatButton(position, content, style, FocusKind.MouseOnly);
        private static bool RepeatButton(Rect position, ControlContent content, GUIStyle style,
                                         FocusKind focus) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(repeatButtonHint, focus);
            EventType type = Event.current.GetTypeForControl(id);
            if (type != EventType.Repaint)
                return IsClicked(position, id, type);
            style.Draw(position, content, id);
            return enabled && GUIUtility.capturedControl == id &&
                   position.Contains(Event.current.mousePosition);
        }

        /// <summary>Returns the value, or its opposite when the user has just switched it.</summary>
        public static bool Toggle(Rect position, bool value, string text) =>
            Toggle(position, value, ControlContent.SharedText(text), skin.toggle);
        public static bool Toggle(Rect position, bool value, Texture image) =>
            Toggle(position, value, ControlContent.SharedImage(image), skin.toggle);
        public static bool Toggle(Rect position, bool value, ControlContent content) =>
            Toggle(position, value, content, skin.toggle);
        public static bool Toggle(Rect position, bool value, string text, GUIStyle style) =>
            Toggle(position, value, ControlContent.SharedText(text), style);
        public static bool Toggle(Rect position, bool value, Texture image, GUIStyle style) =>
            Toggle(position, value, ControlContent.SharedImage(image), style);
        public static bool Toggle(Rect position, bool value, ControlContent content, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(toggleHint, FocusKind.MouseOnly);
            EventType type = Event.current.GetTypeForControl(id);
            if (type == EventType.Repaint)
                style.Draw(position, content, id, value);
            if (!IsClicked(position, id, type))
                return value;
            changed = true;
            return !value;
        }

        // A press captures the mouse and the release frees it; it is a click if both are inside the
        // rectangle.
        private static bool IsClicked(Rect position, int id, EventType type) {
            bool isInside = position.Contains(Event.current.mousePosition);
            if (type == EventType.MouseDown && isInside) {
                GUIUtility.capturedControl = id;
                Event.current.Use();
            }
            if (type != EventType.MouseUp || GUIUtility.capturedControl != id)
                return false;
            GUIUtility.capturedControl = 0;
            Event.current.Use();
            return isInside;
        }

        private static void Internal_UpdateColors() =>
            INTERNAL_CALL_Internal_UpdateColors(ref currentColor, ref currentBackgroundColor,
                                                ref currentContentColor);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_UpdateColors(
            ref Color color, ref Color backgroundColor, ref Color contentColor);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetEnabled(bool value);
    }
}
