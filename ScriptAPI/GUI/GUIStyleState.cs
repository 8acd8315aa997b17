using System;
using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>The background and text colour of a style in one state, such as pressed.</summary>
    [Serializable, SerializePrivateVariables, StructLayout(LayoutKind.Sequential)]
    public class GUIStyleState {
        // The engine reads these two fields by offset.
        private Texture2D m_Background;
        private Color m_TextColor = Color.black;
        [NonSerialized]
        internal GUIStyle owner;

        public Texture2D background {
            get { return m_Background; }
            set {
                m_Background = value;
                TellOwner();
            }
        }
        public Color textColor {
            get { return m_TextColor; }
            set {
                m_TextColor = value;
                TellOwner();
            }
        }

        internal void CopyFrom(GUIStyleState other) {
            m_Background = other.m_Background;
            m_TextColor = other.m_TextColor;
            TellOwner();
        }

        private void TellOwner() {
            if (owner != null)
                owner.ApplyLooks();
        }
    }
}
