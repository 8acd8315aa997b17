using System;
using System.Collections;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// The styles of all kinds of controls. Styles are looked up by name, ignoring case: the standard ones by
    /// the names of their properties, custom ones by their own.
    /// </summary>
    [Serializable, SerializePrivateVariables]
    public class GUISkin : ScriptableObject, IEnumerable {
        private Font m_Font;
        private GUIStyle m_Box = new GUIStyle();
        private GUIStyle m_Button = new GUIStyle();
        private GUIStyle m_Toggle = new GUIStyle();
        private GUIStyle m_Label = new GUIStyle();
        private GUIStyle m_TextField = new GUIStyle();
        private GUIStyle m_TextArea = new GUIStyle();
        private GUIStyle m_Window = new GUIStyle();
        private GUIStyle m_HorizontalSlider = new GUIStyle();
        private GUIStyle m_HorizontalSliderThumb = new GUIStyle();
        private GUIStyle m_VerticalSlider = new GUIStyle();
        private GUIStyle m_VerticalSliderThumb = new GUIStyle();
        private GUIStyle m_HorizontalScrollbar = new GUIStyle();
        private GUIStyle m_HorizontalScrollbarThumb = new GUIStyle();
        private GUIStyle m_HorizontalScrollbarLeftButton = new GUIStyle();
        private GUIStyle m_HorizontalScrollbarRightButton = new GUIStyle();
        private GUIStyle m_VerticalScrollbar = new GUIStyle();
        private GUIStyle m_VerticalScrollbarThumb = new GUIStyle();
        private GUIStyle m_VerticalScrollbarUpButton = new GUIStyle();
        private GUIStyle m_VerticalScrollbarDownButton = new GUIStyle();
        private GUIStyle m_ScrollView = new GUIStyle();
        private GUIStyle[] m_CustomStyles = {};
        private GUISettings m_Settings = new GUISettings();

        // By lower-case names; null until the skin is first used.
        [NonSerialized]
        private Dictionary<string, GUIStyle> styles;

        // Replaces missing styles; its text is red.
        private static readonly GUIStyle errorStyle = new GUIStyle();

        /// <summary>The one that controls were last drawn with.</summary>
        internal static GUISkin current { get; private set; }

        /// <summary>The font of styles that have none of their own.</summary>
        public Font font {
            get { return m_Font; }
            set {
                Set(ref m_Font, value);
                if (current == this)
                    MakeCurrent();
            }
        }
        public GUIStyle box { get { return m_Box; } set { Set(ref m_Box, value); } }
        public GUIStyle label { get { return m_Label; } set { Set(ref m_Label, value); } }
        public GUIStyle textField { get { return m_TextField; } set { Set(ref m_TextField, value); } }
        public GUIStyle textArea { get { return m_TextArea; } set { Set(ref m_TextArea, value); } }
        public GUIStyle button { get { return m_Button; } set { Set(ref m_Button, value); } }
        public GUIStyle toggle { get { return m_Toggle; } set { Set(ref m_Toggle, value); } }
        public GUIStyle window { get { return m_Window; } set { Set(ref m_Window, value); } }
        public GUIStyle horizontalSlider {
            get { return m_HorizontalSlider; }
            set { Set(ref m_HorizontalSlider, value); }
        }
        public GUIStyle horizontalSliderThumb {
            get { return m_HorizontalSliderThumb; }
            set { Set(ref m_HorizontalSliderThumb, value); }
        }
        public GUIStyle verticalSlider {
            get { return m_VerticalSlider; }
            set { Set(ref m_VerticalSlider, value); }
        }
        public GUIStyle verticalSliderThumb {
            get { return m_VerticalSliderThumb; }
            set { Set(ref m_VerticalSliderThumb, value); }
        }
        public GUIStyle horizontalScrollbar {
            get { return m_HorizontalScrollbar; }
            set { Set(ref m_HorizontalScrollbar, value); }
        }
        public GUIStyle horizontalScrollbarThumb {
            get { return m_HorizontalScrollbarThumb; }
            set { Set(ref m_HorizontalScrollbarThumb, value); }
        }
        public GUIStyle horizontalScrollbarLeftButton {
            get { return m_HorizontalScrollbarLeftButton; }
            set { Set(ref m_HorizontalScrollbarLeftButton, value); }
        }
        public GUIStyle horizontalScrollbarRightButton {
            get { return m_HorizontalScrollbarRightButton; }
            set { Set(ref m_HorizontalScrollbarRightButton, value); }
        }
        public GUIStyle verticalScrollbar {
            get { return m_VerticalScrollbar; }
            set { Set(ref m_VerticalScrollbar, value); }
        }
        public GUIStyle verticalScrollbarThumb {
            get { return m_VerticalScrollbarThumb; }
            set { Set(ref m_VerticalScrollbarThumb, value); }
        }
        public GUIStyle verticalScrollbarUpButton {
            get { return m_VerticalScrollbarUpButton; }
            set { Set(ref m_VerticalScrollbarUpButton, value); }
        }
        public GUIStyle verticalScrollbarDownButton {
            get { return m_VerticalScrollbarDownButton; }
            set { Set(ref m_VerticalScrollbarDownButton, value); }
        }
        public GUIStyle scrollView { get { return m_ScrollView; } set { Set(ref m_ScrollView, value); } }
        public GUISettings settings => m_Settings;

        /// <summary>Null when the skin has no style of that name.</summary>
        public GUIStyle FindStyle(string styleName) {
            if (this == null) {
                Debug.LogAsError("Cannot find the style \"" + styleName + "\": its GUI skin was destroyed.");
                return null;
            }
            if (styles == null)
                Apply();
            GUIStyle style;
            styles.TryGetValue(styleName.ToLowerInvariant(), out style);
            return style;
        }

        /// <summary>For a missing style, logs a warning and returns one with red text.</summary>
        public GUIStyle GetStyle(string styleName) {
            GUIStyle style = FindStyle(styleName);
            if (style != null)
                return style;
            Debug.LogAsWarning("There is no style \"" + styleName + "\" in the GUI skin " +
                               (this == null ? "that was destroyed" : name) + ", asked for during " +
                               (Event.current == null ? "no event" : Event.current.type.ToString()) + ".");
            return errorStyle;
        }

        /// <summary>Every style that can be found by name.</summary>
        public IEnumerator GetEnumerator() {
            if (styles == null)
                Apply();
            return styles.Values.GetEnumerator();
        }

        internal void MakeCurrent() {
            // Scrollbars find their thumbs by the names that Apply gives to the styles.
            if (styles == null)
                Apply();
            current = this;
            GUIStyle.SetDefaultFont(m_Font);
        }

        private void Set<T>(ref T part, T value) {
            part = value;
            Refresh();
        }

        internal void Refresh() => Apply();

        /// <summary>Call it after renaming a style, so that it is found by its new name.</summary>
        public void RebuildStyles() => Apply();

        // Builds the table of styles, and names the standard ones.
        internal void Apply() {
            styles = new Dictionary<string, GUIStyle>();
            Register("box", m_Box);
            Register("button", m_Button);
            Register("toggle", m_Toggle);
            Register("label", m_Label);
            Register("window", m_Window);
            Register("textfield", m_TextField);
            Register("textarea", m_TextArea);
            Register("horizontalslider", m_HorizontalSlider);
            Register("horizontalsliderthumb", m_HorizontalSliderThumb);
            Register("verticalslider", m_VerticalSlider);
            Register("verticalsliderthumb", m_VerticalSliderThumb);
            Register("horizontalscrollbar", m_HorizontalScrollbar);
            Register("horizontalscrollbarthumb", m_HorizontalScrollbarThumb);
            Register("horizontalscrollbarleftbutton", m_HorizontalScrollbarLeftButton);
            Register("horizontalscrollbarrightbutton", m_HorizontalScrollbarRightButton);
            Register("verticalscrollbar", m_VerticalScrollbar);
            Register("verticalscrollbarthumb", m_VerticalScrollbarThumb);
            Register("verticalscrollbarupbutton", m_VerticalScrollbarUpButton);
            Register("verticalscrollbardownbutton", m_VerticalScrollbarDownButton);
            Register("scrollview", m_ScrollView);
            foreach (GUIStyle style in m_CustomStyles) {
                if (style != null && style.name != null)
                    styles[style.name.ToLowerInvariant()] = style;
            }

            errorStyle.stretchHeight = true;
            errorStyle.normal.textColor = Color.red;
        }

        // A script may have set a style to null.
        private void Register(string name, GUIStyle style) {
            if (style == null)
                return;
            styles[name] = style;
            style.name = name;
        }
    }
}
