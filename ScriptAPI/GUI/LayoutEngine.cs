using System;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// Automatic layout. In the layout event controls report their sizes, and rectangles are assigned when
    /// the script's function returns. In the following event the script makes the same calls in the same
    /// order, and each control gets its rectangle.
    /// </summary>
    public static class LayoutEngine {
        /// <summary>
        /// Returned in the layout event and in used events, when there is no real rectangle.
        /// </summary>
        internal static readonly Rect placeholderRect = new Rect(0, 0, 1, 1);

        private static readonly GUIStyle spacer = new GUIStyle { stretchWidth = false };
        // Script ids and window ids may coincide, so each kind has its own table.
        private static readonly Dictionary<int, LayoutState> scriptLayouts =
            new Dictionary<int, LayoutState>();
        private static readonly Dictionary<int, LayoutState> windowLayouts =
            new Dictionary<int, LayoutState>();

        private static LayoutState current;

        /// <summary>The innermost open group.</summary>
        internal static LayoutBox currentGroup => current.groupStack.Peek();

        /// <summary>The style that marks an item as a space.</summary>
        internal static GUIStyle spacerStyle => spacer;

        internal static LayoutState SelectLayoutState(int id, bool isWindow) {
            Dictionary<int, LayoutState> layouts = isWindow ? windowLayouts : scriptLayouts;
            if (!layouts.TryGetValue(id, out current))
                layouts[id] = current = new LayoutState();
            current.CloseGroups();
            return current;
        }

        internal static void CloseGroups() => current.CloseGroups();

        internal static void ForgetScript(int instanceId) => scriptLayouts.Remove(instanceId);

        internal static void BeginScriptLayout(int instanceId) {
            SelectLayoutState(instanceId, false);
            if (Event.current.type == EventType.Layout)
                current.StartOver();
        }

        internal static void BeginWindowLayout(int windowId, GUIStyle style, LayoutHint[] options) {
            SelectLayoutState(windowId, true);
            if (Event.current.type != EventType.Layout)
                return;
            current.StartOver();
            current.rootGroup.style = style;
            current.rootGroup.ApplyOptions(options);
        }

        internal static void EndScriptLayout() {
            if (Event.current.type == EventType.Layout)
                RunLayoutPass();
        }

        /// <summary>Assigns rectangles to all items of the current script or window.</summary>
        internal static void RunLayoutPass() {
            LayoutBox group = currentGroup;
            if (group.isWindow) {
                PlaceWindow(group);
            } else {
                group.CalcWidth();
                PlaceOnScreen(group, Mathf.Min(Screen.width, group.maxWidth));
            }
            PlaceFreeGroups();
        }

        /// <summary>Stretches the current group over the whole screen.</summary>
        internal static void RunFullScreenLayoutPass() {
            LayoutBox group = currentGroup;
            group.CalcWidth();
            group.SetHorizontal(0, Screen.width);
            group.CalcHeight();
            group.SetVertical(0, Screen.height);
            PlaceFreeGroups();
        }

        /// <summary>Returns the height that the controls need at that width; 0 for a window.</summary>
        internal static float RunLayoutPassForWidth(float width) {
            LayoutBox group = currentGroup;
            if (group.isWindow) {
                PlaceWindow(group);
                return 0;
            }
            group.CalcWidth();
            PlaceOnScreen(group, width);
            PlaceFreeGroups();
            return group.minHeight;
        }

        private static void PlaceOnScreen(LayoutBox group, float width) {
            group.SetHorizontal(0, width);
            group.CalcHeight();
            group.SetVertical(0, Mathf.Min(Screen.height, group.maxHeight));
        }

        private static void PlaceFreeGroups() {
            for (LayoutItem area = current.freeGroups.firstItem; area != null; area = area.nextItem)
                PlaceArea((LayoutBox)area);
            current.freeGroups.ResetCursor();
        }

        // An area has the size that the script gave it, whatever is in it.
        private static void PlaceArea(LayoutBox group) {
            float width = group.minWidth, height = group.minHeight;
            group.CalcWidth();
            group.SetHorizontal(group.rect.x, width);
            group.CalcHeight();
            group.SetVertical(group.rect.y, height);
        }

        private static void PlaceWindow(LayoutBox group) {
            GUIWindowRecord window = GUIWindowRecord.Get(group.windowId);
            if (window == null)
                return;
            group.CalcWidth();
            group.SetHorizontal(window.rect.x,
                                Mathf.Clamp(window.rect.width, group.minWidth, group.maxWidth));
            group.CalcHeight();
            group.SetVertical(window.rect.y,
                              Mathf.Clamp(window.rect.height, group.minHeight, group.maxHeight));
            window.rect = group.rect;
            window.sizedByLayout = true;
        }

        /// <summary>Begins a row, a column or the content of a scroll view.</summary>
        internal static LayoutBox OpenGroup(GUIStyle style, LayoutHint[] options, Type groupType) {
            LayoutBox group;
            if (HasNoRects()) {
                // Rows and columns are too frequent for reflection.
                group = groupType == typeof(LayoutBox) ? new LayoutBox()
                                                       : (LayoutBox)Activator.CreateInstance(groupType);
                group.style = style;
                group.ApplyOptions(options);
                currentGroup.Add(group);
            } else {
                group = RequireGroup(currentGroup.GetNext());
            }
            current.groupStack.Push(group);
            return group;
        }

        internal static void CloseGroup() {
            if (current.groupStack.Count == 1)
                throw new InvalidOperationException("A layout group was ended that was never begun.");
            current.groupStack.Pop();
        }

        /// <summary>Begins a part of the screen that is laid out on its own.</summary>
        internal static LayoutBox OpenArea(Rect screenRect, GUIStyle style) {
            LayoutBox group;
            if (Event.current.type == EventType.Layout) {
                group = new LayoutBox(style) { originAtZero = true, rect = screenRect };
                group.minWidth = group.maxWidth = screenRect.width;
                group.minHeight = group.maxHeight = screenRect.height;
                current.freeGroups.Add(group);
            } else {
                group = RequireGroup(current.freeGroups.GetNext());
            }
            current.groupStack.Push(group);
            return group;
        }

        private static LayoutBox RequireGroup(LayoutItem item) {
            var group = item as LayoutBox;
            if (group == null)
                throw new ArgumentException("In the event " + Event.current.type + " a layout group begins " +
                                            "where the layout event had a control.");
            group.ResetCursor();
            return group;
        }

        /// <summary>Reserves space for a control with that content and style.</summary>
        public static Rect ReserveRect(ControlContent content, GUIStyle style, params LayoutHint[] options) {
            GUIUtility.RequireGuiCall();
            if (Event.current.type != EventType.Layout)
                return NextRect();
            if (style.isHeightDependantOnWidth)
                return Reserve(new WrappedContentLayoutItem(style, content, options));
            Vector2 size = style.CalcSize(content);
            return Reserve(new LayoutItem(size.x, size.x, size.y, size.y, style, options));
        }

        /// <summary>Reserves space of that size.</summary>
        public static Rect ReserveRect(float width, float height, params LayoutHint[] options) =>
            ReserveRect(width, width, height, height, null, options);
        public static Rect ReserveRect(float width, float height, GUIStyle style,
                                       params LayoutHint[] options) =>
            ReserveRect(width, width, height, height, style, options);
        public static Rect ReserveRect(float minWidth, float maxWidth, float minHeight, float maxHeight,
                                       params LayoutHint[] options) =>
            ReserveRect(minWidth, maxWidth, minHeight, maxHeight, null, options);
        public static Rect ReserveRect(float minWidth, float maxWidth, float minHeight, float maxHeight,
                                       GUIStyle style, params LayoutHint[] options) =>
            Event.current.type == EventType.Layout
                ? Reserve(new LayoutItem(minWidth, maxWidth, minHeight, maxHeight, style, options))
                : NextRect();

        /// <summary>Reserves space whose width is aspect times its height.</summary>
        public static Rect ReserveAspectRect(float aspect, params LayoutHint[] options) =>
            Event.current.type == EventType.Layout ? Reserve(new AspectLayoutItem(aspect, options))
                                                   : NextRect();
        /// <summary>The style has no effect.</summary>
        public static Rect ReserveAspectRect(float aspect, GUIStyle style, params LayoutHint[] options) =>
            ReserveAspectRect(aspect, options);

        /// <summary>Reserves space for buttons in rows of xCount.</summary>
        public static Rect ReserveGridRect(ControlContent[] contents, int xCount, GUIStyle style,
                                           params LayoutHint[] options) {
            if (Event.current.type != EventType.Layout)
                return NextRect();
            Reserve(new GridLayoutItem(contents, xCount, style, options));
            return new Rect();
        }

        /// <summary>Returns the rectangle of the previous control.</summary>
        public static Rect PreviousRect() =>
            HasNoRects() ? placeholderRect : currentGroup.LastRect();

        /// <summary>Whether a control that was given this rectangle has no place yet.</summary>
        internal static bool IsPlaceholder(Rect rect) => HasNoRects() && rect == placeholderRect;

        private static Rect Reserve(LayoutItem item) {
            currentGroup.Add(item);
            return placeholderRect;
        }

        private static Rect NextRect() =>
            Event.current.type == EventType.Used ? placeholderRect : currentGroup.GetNext().rect;

        private static bool HasNoRects() =>
            Event.current.type == EventType.Layout || Event.current.type == EventType.Used;
    }
}
