using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>How text fields behave and mark what is selected.</summary>
    [Serializable, SerializePrivateVariables, StructLayout(LayoutKind.Sequential)]
    public class GUISettings {
        private bool m_DoubleClickSelectsWord = true;
        private bool m_TripleClickSelectsLine = true;
        private Color m_CursorColor = Color.white;
        private float m_CursorFlashSpeed = -1;
        private Color m_SelectionColor = new Color(0.5f, 0.5f, 1);

        public bool doubleClickSelectsWord {
            get { return m_DoubleClickSelectsWord; }
            set { m_DoubleClickSelectsWord = value; }
        }
        public bool tripleClickSelectsLine {
            get { return m_TripleClickSelectsLine; }
            set { m_TripleClickSelectsLine = value; }
        }
        public Color cursorColor { get { return m_CursorColor; } set { m_CursorColor = value; } }
        /// <summary>
        /// The period of the cursor's blinking in seconds; 0 for a steady cursor, negative for the device's
        /// default.
        /// </summary>
        public float cursorFlashSpeed {
            get {
                return m_CursorFlashSpeed >= 0 ? m_CursorFlashSpeed
                                               : INTERNAL_CALL_Internal_GetCursorFlashSpeed();
            }
            set { m_CursorFlashSpeed = value; }
        }
        public Color selectionColor { get { return m_SelectionColor; } set { m_SelectionColor = value; } }

        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Internal_GetCursorFlashSpeed();
    }
}
