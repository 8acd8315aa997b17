using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// How one kind of GUI element looks: a background and a text colour for each state, font, alignment,
    /// margin and padding.
    /// </summary>
    [Serializable, SerializePrivateVariables, StructLayout(LayoutKind.Sequential)]
    public partial class GUIStyle {
        // The engine draws and measures with a native copy of the style, which Apply updates.
        [NonSerialized]
        private IntPtr nativeCache;

        private string m_Name;
        private GUIStyleState m_Normal = new GUIStyleState();
        private GUIStyleState m_Hover = new GUIStyleState();
        private GUIStyleState m_Active = new GUIStyleState();
        private GUIStyleState m_Focused = new GUIStyleState();
        private GUIStyleState m_OnNormal = new GUIStyleState();
        private GUIStyleState m_OnHover = new GUIStyleState();
        private GUIStyleState m_OnActive = new GUIStyleState();
        private GUIStyleState m_OnFocused = new GUIStyleState();
        private RectOffset m_Border = new RectOffset();
        private RectOffset m_Padding = new RectOffset();
        private RectOffset m_Margin = new RectOffset();
        private RectOffset m_Overflow = new RectOffset();
        private Font m_Font;
        private ImagePosition m_ImagePosition;
        private TextAnchor m_Alignment;
        private bool m_WordWrap;
        private TextClipping m_Clipping = TextClipping.Clip;
        private Vector2 m_ContentOffset;
        private float m_FixedWidth;
        private float m_FixedHeight;
        private bool m_StretchWidth = true;
        private bool m_StretchHeight;

        // Null once a change has made other measures.
        [NonSerialized]
        private GUIStyle snapshot;

        /// <summary>Shows nothing but the content.</summary>
        public static readonly GUIStyle none = new GUIStyle();

        public GUIStyle() {
            INTERNAL_CALL_Init(this);
            OwnParts();
        }

        public GUIStyle(GUIStyle other) {
            INTERNAL_CALL_Init(this);
            m_Normal.CopyFrom(other.m_Normal);
            m_Hover.CopyFrom(other.m_Hover);
            m_Active.CopyFrom(other.m_Active);
            m_Focused.CopyFrom(other.m_Focused);
            m_OnNormal.CopyFrom(other.m_OnNormal);
            m_OnHover.CopyFrom(other.m_OnHover);
            m_OnActive.CopyFrom(other.m_OnActive);
            m_OnFocused.CopyFrom(other.m_OnFocused);
            m_Border.CopyFrom(other.m_Border);
            m_Padding.CopyFrom(other.m_Padding);
            m_Margin.CopyFrom(other.m_Margin);
            m_Overflow.CopyFrom(other.m_Overflow);
            m_Font = other.m_Font;
            m_ImagePosition = other.m_ImagePosition;
            m_Alignment = other.m_Alignment;
            m_WordWrap = other.m_WordWrap;
            m_Clipping = other.m_Clipping;
            m_ContentOffset = other.m_ContentOffset;
            m_FixedWidth = other.m_FixedWidth;
            m_FixedHeight = other.m_FixedHeight;
            m_StretchWidth = other.m_StretchWidth;
            m_StretchHeight = other.m_StretchHeight;
            m_Name = other.m_Name;
            OwnParts();
            Apply();
        }

        ~GUIStyle() { INTERNAL_CALL_Cleanup(this); }

        /// <summary>The current skin's style of that name.</summary>
        public static implicit operator GUIStyle(string name) => GUISkin.current.GetStyle(name);

        public string name { get { return m_Name; } set { m_Name = value; } }

        // A style owns its states and offsets: setting one copies the values.
        public GUIStyleState normal { get { return m_Normal; } set { m_Normal.CopyFrom(value); } }
        /// <summary>The mouse is over the element.</summary>
        public GUIStyleState hover { get { return m_Hover; } set { m_Hover.CopyFrom(value); } }
        /// <summary>The element is being pressed.</summary>
        public GUIStyleState active { get { return m_Active; } set { m_Active.CopyFrom(value); } }
        /// <summary>States named on... apply while the element is switched on.</summary>
        public GUIStyleState onNormal { get { return m_OnNormal; } set { m_OnNormal.CopyFrom(value); } }
        public GUIStyleState onHover { get { return m_OnHover; } set { m_OnHover.CopyFrom(value); } }
        public GUIStyleState onActive { get { return m_OnActive; } set { m_OnActive.CopyFrom(value); } }
        /// <summary>The element has the keyboard focus.</summary>
        public GUIStyleState focused { get { return m_Focused; } set { m_Focused.CopyFrom(value); } }
        public GUIStyleState onFocused { get { return m_OnFocused; } set { m_OnFocused.CopyFrom(value); } }

        /// <summary>The edges of the background that are not stretched.</summary>
        public RectOffset border { get { return m_Border; } set { m_Border.CopyFrom(value); } }
        /// <summary>The space that automatic layout keeps around the element.</summary>
        public RectOffset margin { get { return m_Margin; } set { m_Margin.CopyFrom(value); } }
        /// <summary>The space between the element's edges and its content.</summary>
        public RectOffset padding { get { return m_Padding; } set { m_Padding.CopyFrom(value); } }
        /// <summary>How far the background reaches beyond the element.</summary>
        public RectOffset overflow { get { return m_Overflow; } set { m_Overflow.CopyFrom(value); } }

        /// <summary>Null for the skin's font.</summary>
        public Font font { get { return m_Font; } set { Set(ref m_Font, value); } }
        public ImagePosition imagePosition {
            get { return m_ImagePosition; }
            set { Set(ref m_ImagePosition, value); }
        }
        public TextAnchor alignment {
            get { return m_Alignment; }
            set {
                m_Alignment = value;
                ApplyLooks();
            }
        }
        public bool wordWrap { get { return m_WordWrap; } set { Set(ref m_WordWrap, value); } }
        public TextClipping clipping { get { return m_Clipping; } set { Set(ref m_Clipping, value); } }
        public Vector2 contentOffset {
            get { return m_ContentOffset; }
            set { Set(ref m_ContentOffset, value); }
        }
        /// <summary>The element's width regardless of its content; 0 means not fixed.</summary>
        public float fixedWidth { get { return m_FixedWidth; } set { Set(ref m_FixedWidth, value); } }
        public float fixedHeight { get { return m_FixedHeight; } set { Set(ref m_FixedHeight, value); } }
        /// <summary>Whether automatic layout may widen the element to fill spare space.</summary>
        public bool stretchWidth { get { return m_StretchWidth; } set { Set(ref m_StretchWidth, value); } }
        public bool stretchHeight { get { return m_StretchHeight; } set { Set(ref m_StretchHeight, value); } }

        public override string ToString() => "GUIStyle '" + m_Name + "'";

        /// <summary>
        /// Copies the settings to the native style. The engine also calls it after loading a style.
        /// </summary>
        internal void Apply() {
            snapshot = null;
            ApplyLooks();
        }

        /// <summary>Enough after a change that leaves all measures as they are, such as one of colours.</summary>
        internal void ApplyLooks() =>
            INTERNAL_CALL_Internal_ApplyToCache(
                nativeCache, m_Font, m_Normal, m_Hover, m_Active, m_Focused, m_OnNormal, m_OnHover,
                m_OnActive, m_OnFocused, m_Border, m_Padding, m_Margin, m_Overflow, m_WordWrap, m_Alignment,
                m_Clipping, ref m_ContentOffset, (int)m_ImagePosition, m_FixedWidth, m_FixedHeight);

        /// <summary>A copy that measures as the style does now, whatever is changed later.</summary>
        internal GUIStyle Snapshot() => snapshot ?? (snapshot = new GUIStyle(this));

        private void Set<T>(ref T setting, T value) {
            setting = value;
            Apply();
        }

        private void OwnParts() {
            m_Normal.owner = this;
            m_Hover.owner = this;
            m_Active.owner = this;
            m_Focused.owner = this;
            m_OnNormal.owner = this;
            m_OnHover.owner = this;
            m_OnActive.owner = this;
            m_OnFocused.owner = this;
            m_Border.owner = this;
            m_Padding.owner = this;
            m_Margin.owner = this;
            m_Overflow.owner = this;
        }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Init(GUIStyle self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Cleanup(GUIStyle self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_ApplyToCache(
            IntPtr cache, Font font, GUIStyleState normal, GUIStyleState hover, GUIStyleState active,
            GUIStyleState focused, GUIStyleState onNormal, GUIStyleState onHover, GUIStyleState onActive,
            GUIStyleState onFocused, RectOffset border, RectOffset padding, RectOffset margin,
            RectOffset overflow, bool wordWrap, TextAnchor alignment, TextClipping clipping,
            ref Vector2 contentOffset, int imagePosition, float fixedWidth, float fixedHeight);
    }
}
