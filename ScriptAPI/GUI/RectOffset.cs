using System;
using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>Widths along the four edges of a rectangle.</summary>
    [Serializable, SerializePrivateVariables, StructLayout(LayoutKind.Sequential)]
    public class RectOffset {
        // The engine reads these four fields by offset.
        private int m_Left;
        private int m_Right;
        private int m_Top;
        private int m_Bottom;
        [NonSerialized]
        internal GUIStyle owner;

        public int left { get { return m_Left; } set { Set(ref m_Left, value); } }
        public int right { get { return m_Right; } set { Set(ref m_Right, value); } }
        public int top { get { return m_Top; } set { Set(ref m_Top, value); } }
        public int bottom { get { return m_Bottom; } set { Set(ref m_Bottom, value); } }
        public int horizontal => m_Left + m_Right;
        public int vertical => m_Top + m_Bottom;

        /// <summary>The rectangle grown by the offsets.</summary>
        public Rect Add(Rect r) =>
            new Rect(r.x - m_Left, r.y - m_Top, r.width + m_Left + m_Right, r.height + m_Top + m_Bottom);
        /// <summary>The rectangle shrunk by the offsets.</summary>
        public Rect Remove(Rect r) =>
            new Rect(r.x + m_Left, r.y + m_Top, r.width - m_Left - m_Right, r.height - m_Top - m_Bottom);

        internal void CopyFrom(RectOffset other) {
            m_Left = other.m_Left;
            m_Right = other.m_Right;
            m_Top = other.m_Top;
            m_Bottom = other.m_Bottom;
            TellOwner();
        }

        private void Set(ref int edge, int value) {
            edge = value;
            TellOwner();
        }

        private void TellOwner() {
            if (owner != null)
                owner.Apply();
        }
    }
}
