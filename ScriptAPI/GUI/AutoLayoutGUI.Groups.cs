namespace OrvelEngine {
    // Rows, columns, areas, scroll views and windows; spaces and hints.
    public static partial class AutoLayoutGUI {
        // So large that other stretching controls get almost none of the spare space.
        private const int FlexibleStretch = 10000;

        /// <summary>Inserts a gap along the row or column.</summary>
        public static void Space(float pixels) {
            GUIUtility.RequireGuiCall();
            if (LayoutEngine.currentGroup.vertical)
                LayoutEngine.ReserveRect(0, pixels, LayoutEngine.spacerStyle, HintFixedHeight(pixels));
            else
                LayoutEngine.ReserveRect(pixels, 0, LayoutEngine.spacerStyle, HintFixedWidth(pixels));
        }

        /// <summary>Inserts a gap that takes all spare space.</summary>
        public static void FlexibleSpace() {
            GUIUtility.RequireGuiCall();
            LayoutHintKind direction = LayoutEngine.currentGroup.vertical ? LayoutHintKind.StretchHeight
                                                                          : LayoutHintKind.StretchWidth;
            LayoutEngine.ReserveRect(0, 0, LayoutEngine.spacerStyle,
                                     new LayoutHint(direction, FlexibleStretch));
        }

        /// <summary>Begins a row, which ends with EndHorizontal.</summary>
        public static void BeginHorizontal(params LayoutHint[] options) =>
            BeginHorizontal(GUIStyle.none, options);
        public static void BeginHorizontal(GUIStyle style, params LayoutHint[] options) =>
            BeginGroup(false, style, options);
        public static void EndHorizontal() => LayoutEngine.CloseGroup();

        /// <summary>Begins a column, which ends with EndVertical.</summary>
        public static void BeginVertical(params LayoutHint[] options) =>
            BeginVertical(GUIStyle.none, options);
        public static void BeginVertical(GUIStyle style, params LayoutHint[] options) =>
            BeginGroup(true, style, options);
        public static void EndVertical() => LayoutEngine.CloseGroup();

        private static void BeginGroup(bool vertical, GUIStyle style, LayoutHint[] options) {
            LayoutBox group = LayoutEngine.OpenGroup(style, options, typeof(LayoutBox));
            group.vertical = vertical;
            if (style != GUIStyle.none)
                GUI.Box(group.rect, ControlContent.empty, style);
        }

        /// <summary>Begins a part of the screen with a layout of its own. It ends with EndArea.</summary>
        public static void BeginArea(Rect screenRect) =>
            BeginArea(screenRect, ControlContent.empty, GUIStyle.none);
        public static void BeginArea(Rect screenRect, string text) =>
            BeginArea(screenRect, ControlContent.SharedText(text), GUIStyle.none);
        public static void BeginArea(Rect screenRect, Texture image) =>
            BeginArea(screenRect, ControlContent.SharedImage(image), GUIStyle.none);
        public static void BeginArea(Rect screenRect, ControlContent content) =>
            BeginArea(screenRect, content, GUIStyle.none);
        public static void BeginArea(Rect screenRect, GUIStyle style) =>
            BeginArea(screenRect, ControlContent.empty, style);
        public static void BeginArea(Rect screenRect, string text, GUIStyle style) =>
            BeginArea(screenRect, ControlContent.SharedText(text), style);
        public static void BeginArea(Rect screenRect, Texture image, GUIStyle style) =>
            BeginArea(screenRect, ControlContent.SharedImage(image), style);
        public static void BeginArea(Rect screenRect, ControlContent content, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            if (Event.current.type == EventType.Used)
                return;
            LayoutBox group = LayoutEngine.OpenArea(screenRect, style);
            GUI.BeginGroup(group.rect, content, style);
        }
        public static void EndArea() {
            GUIUtility.RequireGuiCall();
            if (Event.current.type == EventType.Used)
                return;
            LayoutEngine.CloseGroup();
            GUI.EndGroup();
        }

        /// <summary>
        /// Begins a view that scrolls when its content does not fit, and returns the new scroll position. It
        /// ends with EndScrollView.
        /// </summary>
        public static Vector2 BeginScrollView(Vector2 scrollPosition, params LayoutHint[] options) =>
            BeginScrollView(scrollPosition, false, false, options);
        public static Vector2 BeginScrollView(Vector2 scrollPosition, bool alwaysShowHorizontal,
                                              bool alwaysShowVertical, params LayoutHint[] options) =>
            BeginScrollView(scrollPosition, alwaysShowHorizontal, alwaysShowVertical,
                            GUI.skin.horizontalScrollbar, GUI.skin.verticalScrollbar, options);
        public static Vector2 BeginScrollView(Vector2 scrollPosition, GUIStyle horizontalScrollbar,
                                              GUIStyle verticalScrollbar, params LayoutHint[] options) =>
            BeginScrollView(scrollPosition, false, false, horizontalScrollbar, verticalScrollbar, options);
        /// <summary>
        /// For a style "list", the skin's "listhorizontalscrollbar" and "listverticalscrollbar" are used if
        /// it has them.
        /// </summary>
        public static Vector2 BeginScrollView(Vector2 scrollPosition, GUIStyle style) {
            GUISkin skin = GUI.skin;
            return BeginScrollView(
                scrollPosition, false, false,
                skin.FindStyle(style.name + "horizontalscrollbar") ?? skin.horizontalScrollbar,
                skin.FindStyle(style.name + "verticalscrollbar") ?? skin.verticalScrollbar, style);
        }
        public static Vector2 BeginScrollView(Vector2 scrollPosition, bool alwaysShowHorizontal,
                                              bool alwaysShowVertical, GUIStyle horizontalScrollbar,
                                              GUIStyle verticalScrollbar, params LayoutHint[] options) =>
            BeginScrollView(scrollPosition, alwaysShowHorizontal, alwaysShowVertical, horizontalScrollbar,
                            verticalScrollbar, GUI.skin.scrollView, options);
        public static Vector2 BeginScrollView(Vector2 scrollPosition, bool alwaysShowHorizontal,
                                              bool alwaysShowVertical, GUIStyle horizontalScrollbar,
                                              GUIStyle verticalScrollbar, GUIStyle background,
                                              params LayoutHint[] options) {
            GUIUtility.RequireGuiCall();
            var group = (ScrollLayoutBox)LayoutEngine.OpenGroup(background, null, typeof(ScrollLayoutBox));
            if (Event.current.type == EventType.Layout) {
                group.originAtZero = true;
                group.stretchWidth = group.stretchHeight = 1;
                group.horizontalScrollbar = horizontalScrollbar;
                group.verticalScrollbar = verticalScrollbar;
                group.alwaysShowHorizontal = alwaysShowHorizontal;
                group.alwaysShowVertical = alwaysShowVertical;
                group.ApplyOptions(options);
            }
            return GUI.BeginScrollView(group.rect, scrollPosition,
                                       new Rect(0, 0, group.clientWidth, group.clientHeight),
                                       alwaysShowHorizontal, alwaysShowVertical, horizontalScrollbar,
                                       verticalScrollbar, background);
        }
        public static void EndScrollView() {
            LayoutEngine.CloseGroup();
            GUI.EndScrollView();
        }

        /// <summary>
        /// A window with automatic layout, which grows to fit its content. Returns its rectangle: pass that
        /// in the next call.
        /// </summary>
        public static Rect Window(int id, Rect screenRect, WindowCallback func, string text,
                                  params LayoutHint[] options) =>
            Window(id, screenRect, func, ControlContent.SharedText(text), GUI.skin.window, options);
        public static Rect Window(int id, Rect screenRect, WindowCallback func, Texture image,
                                  params LayoutHint[] options) =>
            Window(id, screenRect, func, ControlContent.SharedImage(image), GUI.skin.window, options);
        public static Rect Window(int id, Rect screenRect, WindowCallback func, ControlContent content,
                                  params LayoutHint[] options) =>
            Window(id, screenRect, func, content, GUI.skin.window, options);
        public static Rect Window(int id, Rect screenRect, WindowCallback func, string text, GUIStyle style,
                                  params LayoutHint[] options) =>
            Window(id, screenRect, func, ControlContent.SharedText(text), style, options);
        public static Rect Window(int id, Rect screenRect, WindowCallback func, Texture image, GUIStyle style,
                                  params LayoutHint[] options) =>
            Window(id, screenRect, func, ControlContent.SharedImage(image), style, options);
        public static Rect Window(int id, Rect screenRect, WindowCallback func, ControlContent content,
                                  GUIStyle style, params LayoutHint[] options) {
            GUIUtility.RequireGuiCall();
            var window = new AutoLayoutWindow(func, screenRect, options);
            return GUI.Window(id, screenRect, window.DoWindow, content, style);
        }

        public static LayoutHint HintFixedWidth(float width) =>
            new LayoutHint(LayoutHintKind.FixedWidth, width);
        public static LayoutHint HintFixedHeight(float height) =>
            new LayoutHint(LayoutHintKind.FixedHeight, height);
        public static LayoutHint HintMinWidth(float width) => new LayoutHint(LayoutHintKind.MinWidth, width);
        public static LayoutHint HintMaxWidth(float width) => new LayoutHint(LayoutHintKind.MaxWidth, width);
        public static LayoutHint HintMinHeight(float height) =>
            new LayoutHint(LayoutHintKind.MinHeight, height);
        public static LayoutHint HintMaxHeight(float height) =>
            new LayoutHint(LayoutHintKind.MaxHeight, height);
        /// <summary>Whether the control may grow into spare space.</summary>
        public static LayoutHint HintStretchWidth(bool stretches) =>
            new LayoutHint(LayoutHintKind.StretchWidth, stretches ? 1 : 0);
        public static LayoutHint HintStretchHeight(bool stretches) =>
            new LayoutHint(LayoutHintKind.StretchHeight, stretches ? 1 : 0);
    }
}
