using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>An event of the immediate-mode GUI: user input, or a request to lay out or to draw.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class Event {
        [Flags]
        public enum Modifiers {
            Shift = 1,
            Control = 2,
            Alt = 4,
            Command = 8,
            Modifier16 = 16,
            Modifier32 = 32,
            /// <summary>The key types no character: arrows, page keys and the like.</summary>
            FunctionKey = 64
        }

        // The engine copies its native Event over these fields, so their order and types must match.
        private EventType m_Type;
        private Vector2 m_MousePosition;
        private Vector2 m_Delta;
        private Ray m_MouseRay;
        private Ray m_SecondRay;
        private int m_Button;
        private Modifiers m_Modifiers;
        private float m_Pressure;
        private int m_ClickCount;
        private int m_AuxiliaryValue;
        private char m_Character;
        private short m_KeyCode;
        private IntPtr m_CommandName;

        public Event() {}
        public Event(Event other) { INTERNAL_CALL_CopyInternal(other, this); }

        /// <summary>The event of the GUI call in progress.</summary>
        public static Event current { get; set; }

        /// <summary>
        /// The event's type. Input reads as Ignore while the GUI is disabled or the mouse is outside the
        /// visible area.
        /// </summary>
        public EventType type {
            get {
                if (this != current)
                    return m_Type;
                if (!GUI.enabled)
                    return TypeForDisabledControls;
                bool isPress = m_Type == EventType.MouseDown || m_Type == EventType.MouseUp;
                return isPress && !GUIClip.enabled ? EventType.Ignore : m_Type;
            }
            set { m_Type = value; }
        }
        public EventType rawType => m_Type;

        private EventType TypeForDisabledControls =>
            m_Type == EventType.Repaint || m_Type == EventType.Layout || m_Type == EventType.Used
                ? m_Type
                : EventType.Ignore;

        /// <summary>
        /// The type as one control sees it: the control that has captured the mouse also gets mouse events
        /// outside the visible area, and the one with the keyboard focus gets every key.
        /// </summary>
        public EventType GetTypeForControl(int controlID) {
            if (isBetweenFingers)
                return EventType.Ignore;
            int captured = GUIUtility.capturedControl;
            if (captured == 0)
                return type;
            if (m_Type >= EventType.Repaint)
                return m_Type;
            // A page that is flat for a moment, since it turns over or closes, stays as it is.
            if (!GUI.enabled || m_Type == EventType.MouseDrag && GUIClip.isFlat)
                return EventType.Ignore;
            bool isMouseEvent = m_Type <= EventType.MouseDrag;
            bool isMeant = GUIClip.enabled || captured == controlID ||
                           !isMouseEvent && GUIUtility.focusedControl == controlID;
            return isMeant ? m_Type : EventType.Ignore;
        }

        /// <summary>Relative to the top left of the current group, window or screen.</summary>
        public Vector2 mousePosition { get { return m_MousePosition; } set { m_MousePosition = value; } }
        /// <summary>How far the mouse moved since the previous event.</summary>
        public Vector2 delta { get { return m_Delta; } set { m_Delta = value; } }
        public Ray mouseRay { get { return m_MouseRay; } set { m_MouseRay = value; } }
        /// <summary>0 for the first finger.</summary>
        public int button { get { return m_Button; } set { m_Button = value; } }
        public Modifiers modifiers { get { return m_Modifiers; } set { m_Modifiers = value; } }
        public float pressure { get { return m_Pressure; } set { m_Pressure = value; } }
        /// <summary>2 for a double click.</summary>
        public int clickCount { get { return m_ClickCount; } set { m_ClickCount = value; } }
        public int auxiliaryValue { get { return m_AuxiliaryValue; } set { m_AuxiliaryValue = value; } }
        public char character { get { return m_Character; } set { m_Character = value; } }
        public KeyCode keyCode { get { return (KeyCode)m_KeyCode; } set { m_KeyCode = (short)value; } }
        public string commandName => INTERNAL_CALL_ConvertCStringToString(m_CommandName);

        public bool shift => Has(Modifiers.Shift);
        public bool control => Has(Modifiers.Control);
        public bool alt => Has(Modifiers.Alt);
        public bool command => Has(Modifiers.Command);
        public bool modifier32 => Has(Modifiers.Modifier32);
        public bool modifier16 => Has(Modifiers.Modifier16);
        public bool functionKey => Has(Modifiers.FunctionKey);

        /// <summary>
        /// With several fingers on the screen the mouse is between them, where nobody touches a control. Only the
        /// first finger is released where it was, whoever else is there by then.
        /// </summary>
        internal bool isBetweenFingers =>
            m_Type <= EventType.MouseDrag &&
            (m_Button != 0 || m_Type != EventType.MouseUp && Input.GetMouseButton(1));

        private bool Has(Modifiers modifier) => (m_Modifiers & modifier) != 0;

        public bool isKey => type == EventType.KeyDown || type == EventType.KeyUp;
        public bool isMouse => type >= EventType.MouseDown && type <= EventType.MouseDrag;

        /// <summary>Consumes the event, so that later controls and scripts ignore it.</summary>
        public void Use() { m_Type = EventType.Used; }

        /// <summary>
        /// The press of a key that is described like "^c" or "#left": # stands for shift, ^ for control,
        /// &amp; for alt and % for command. Then comes a character or the name of a key.
        /// </summary>
        public static Event KeyboardEvent(string key) => KeyDescription.Parse(key);

        public override int GetHashCode() {
            int hash = 1;
            if (isKey)
                hash = (ushort)m_KeyCode;
            if (isMouse)
                hash = m_MousePosition.GetHashCode();
            return hash * 37 | (int)m_Modifiers;
        }

        /// <summary>
        /// Key events are compared by key and mouse events by position; other events equal only themselves.
        /// </summary>
        public override bool Equals(object other) {
            if (ReferenceEquals(this, other))
                return true;
            if (other == null || other.GetType() != typeof(Event))
                return false;
            var that = (Event)other;
            if (type != that.type || m_Modifiers != that.m_Modifiers)
                return false;
            return isKey ? m_KeyCode == that.m_KeyCode : isMouse && m_MousePosition == that.m_MousePosition;
        }

        public override string ToString() {
            if (isKey && m_Character != 0)
                return Text.Format("{0}, character {1}, modifiers {2}, key {3}", type, (int)m_Character,
                                   m_Modifiers, keyCode);
            if (isKey)
                return Text.Format("{0}, modifiers {1}, key {2}", type, m_Modifiers, keyCode);
            if (isMouse)
                return Text.Format("{0} at {1}, modifiers {2}", type, m_MousePosition, m_Modifiers);
            return "Event " + type;
        }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CopyInternal(Event source, Event destination);
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_ConvertCStringToString(IntPtr text);
    }
}
