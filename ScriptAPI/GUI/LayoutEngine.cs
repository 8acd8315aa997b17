using System;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// Places controls automatically. In the layout event they tell how much room they need, and when the
    /// script is through they are placed. In the events that follow the script makes the same calls in the
    /// same order, and each control gets its place.
    /// </summary>
    public static class LayoutEngine {
        /// <summary>What controls get while they have no place yet.</summary>
        internal static readonly Rect placeholderRect = new Rect(0, 0, 1, 1);

        private static readonly GUIStyle spacer = new GUIStyle { stretchWidth = false };
        // Scripts and windows number themselves each in their own way.
        private static readonly Dictionary<int, LayoutState> scriptLayouts =
            new Dictionary<int, LayoutState>();
        private static readonly Dictionary<int, LayoutState> windowLayouts =
            new Dictionary<int, LayoutState>();

        private static LayoutState current;

        /// <summary>The innermost open group.</summary>
        internal static LayoutBox currentGroup => current.groupStack.Peek();

        /// <summary>By this style spaces are told from controls.</summary>
        internal static GUIStyle spacerStyle => spacer;

        internal static LayoutState SelectLayoutState(int id, bool isWindow) {
            Dictionary<int, LayoutState> layouts = isWindow ? windowLayouts : scriptLayouts;
            if (!layouts.TryGetValue(id, out current))
                layouts[id] = current = new LayoutState();
            current.CloseGroups();
            return current;
        }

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

        /// <summary>Places everything that the script or window has called for.</summary>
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
            foreach (LayoutItem area in current.freeGroups.entries)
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
            if (window.rect != group.rect) {
                window.rect = group.rect;
                window.moved = true;
            }
        }

        /// <summary>Begins a row, a column or the content of a scroll view.</summary>
        internal static LayoutBox OpenGroup(GUIStyle style, LayoutHint[] options, Type groupType) {
            LayoutBox group;
            if (IsTakingNotes()) {
                group = (LayoutBox)Activator.CreateInstance(groupType);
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
                throw new InvalidOperationException("More layout groups are ended than begun.");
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

        /// <summary>Room for a control that shows the content in that style.</summary>
        public static Rect ReserveRect(ControlContent content, GUIStyle style, params LayoutHint[] options) {
            GUIUtility.RequireGuiCall();
            if (Event.current.type != EventType.Layout)
                return NextRect();
            if (style.isHeightDependantOnWidth)
                return Reserve(new WrappedContentLayoutItem(style, content, options));
            Vector2 size = style.CalcSize(content);
            return Reserve(new LayoutItem(size.x, size.x, size.y, size.y, style, options));
        }

        /// <summary>Room of that size.</summary>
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

        /// <summary>Room that is aspect times as wide as it is high.</summary>
        public static Rect ReserveAspectRect(float aspect, params LayoutHint[] options) =>
            Event.current.type == EventType.Layout ? Reserve(new AspectLayoutItem(aspect, options))
                                                   : NextRect();
        /// <summary>The style has no effect.</summary>
        public static Rect ReserveAspectRect(float aspect, GUIStyle style, params LayoutHint[] options) =>
            ReserveAspectRect(aspect, options);

        /// <summary>Room for buttons in rows of xCount.</summary>
        public static Rect ReserveGridRect(ControlContent[] contents, int xCount, GUIStyle style,
                                           params LayoutHint[] options) {
            if (Event.current.type != EventType.Layout)
                return NextRect();
            Reserve(new GridLayoutItem(contents, xCount, style, options));
            return new Rect();
        }

        /// <summary>The place of the control before.</summary>
        public static Rect PreviousRect() =>
            IsTakingNotes() ? placeholderRect : currentGroup.LastRect();

        private static Rect Reserve(LayoutItem item) {
            currentGroup.Add(item);
            return placeholderRect;
        }

        // Once an event is used up nobody needs a place any more.
        private static Rect NextRect() =>
            Event.current.type == EventType.Used ? placeholderRect : currentGroup.GetNext().rect;

        private static bool IsTakingNotes() =>
            Event.current.type == EventType.Layout || Event.current.type == EventType.Used;
    }
}
