using System.Collections.Generic;

namespace OrvelEngine {
    // Groups and scroll views: controls inside are positioned relative to their corner and clipped to their
    // edges.
    public static partial class GUI {
        private static readonly int groupHint = "Group".GetHashCode();
        private static readonly int scrollViewHint = "ScrollView".GetHashCode();
        private const float WheelStep = 20;

        internal static readonly Stack<ScrollViewState> scrollViewStates = new Stack<ScrollViewState>();

        /// <summary>Each group ends with EndGroup, in the same event.</summary>
        public static void BeginGroup(Rect position) =>
            BeginGroup(position, ControlContent.empty, GUIStyle.none);
        public static void BeginGroup(Rect position, string text) =>
            BeginGroup(position, ControlContent.SharedText(text), GUIStyle.none);
        public static void BeginGroup(Rect position, Texture image) =>
            BeginGroup(position, ControlContent.SharedImage(image), GUIStyle.none);
        public static void BeginGroup(Rect position, ControlContent content) =>
            BeginGroup(position, content, GUIStyle.none);
        public static void BeginGroup(Rect position, GUIStyle style) =>
            BeginGroup(position, ControlContent.empty, style);
        public static void BeginGroup(Rect position, string text, GUIStyle style) =>
            BeginGroup(position, ControlContent.SharedText(text), style);
        public static void BeginGroup(Rect position, Texture image, GUIStyle style) =>
            BeginGroup(position, ControlContent.SharedImage(image), style);
        public static void BeginGroup(Rect position, ControlContent content, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(groupHint, FocusKind.NonInteractive);
            bool isVisible = content != ControlContent.empty || style != GUIStyle.none;
            if (isVisible && Event.current.type == EventType.Repaint)
                style.Draw(position, content, id);
            else if (isVisible && position.Contains(Event.current.mousePosition))
                GUIUtility.mouseConsumed = true;
            GUIClip.Push(position);
        }
        public static void EndGroup() => GUIClip.Pop(Event.current, Event.current.type);

        /// <summary>
        /// Shows a part of a larger area, viewRect, with scrollbars where it does not fit. Returns the new
        /// scroll position. Ends with EndScrollView, in the same event.
        /// </summary>
        public static Vector2 BeginScrollView(Rect position, Vector2 scrollPosition, Rect viewRect) =>
            BeginScrollView(position, scrollPosition, viewRect, false, false);
        public static Vector2 BeginScrollView(Rect position, Vector2 scrollPosition, Rect viewRect,
                                              bool alwaysShowHorizontal, bool alwaysShowVertical) =>
            BeginScrollView(position, scrollPosition, viewRect, alwaysShowHorizontal, alwaysShowVertical,
                            skin.horizontalScrollbar, skin.verticalScrollbar, skin.scrollView);
        public static Vector2 BeginScrollView(Rect position, Vector2 scrollPosition, Rect viewRect,
                                              GUIStyle horizontalScrollbar, GUIStyle verticalScrollbar) =>
            BeginScrollView(position, scrollPosition, viewRect, false, false, horizontalScrollbar,
                            verticalScrollbar, skin.scrollView);
        public static Vector2 BeginScrollView(Rect position, Vector2 scrollPosition, Rect viewRect,
                                              bool alwaysShowHorizontal, bool alwaysShowVertical,
                                              GUIStyle horizontalScrollbar, GUIStyle verticalScrollbar) =>
            BeginScrollView(position, scrollPosition, viewRect, alwaysShowHorizontal, alwaysShowVertical,
                            horizontalScrollbar, verticalScrollbar, null);
        public static Vector2 BeginScrollView(Rect position, Vector2 scrollPosition, Rect viewRect,
                                              bool alwaysShowHorizontal, bool alwaysShowVertical,
                                              GUIStyle horizontalScrollbar, GUIStyle verticalScrollbar,
                                              GUIStyle background) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(scrollViewHint, FocusKind.NonInteractive);
            // In a used event views cannot be told apart, so a ScrollTo must not outlive this call.
            ScrollViewState state = id == GUIUtility.NoControl
                ? new ScrollViewState()
                : (ScrollViewState)GUIUtility.ControlState(typeof(ScrollViewState), id);
            state.givenPosition = scrollPosition;
            if (state.applyPending)
                scrollPosition = state.scrollOffset;
            state.applyPending = false;

            float barWidth = verticalScrollbar.fixedWidth + verticalScrollbar.margin.left;
            float barHeight = horizontalScrollbar.fixedHeight + horizontalScrollbar.margin.top;
            state.outerRect = position;
            state.scrollOffset = scrollPosition;
            state.visibleRect = new Rect(viewRect.x, viewRect.y, position.width - barWidth,
                                         position.height - barHeight);
            state.maxOffset = new Vector2(float.PositiveInfinity, float.PositiveInfinity);
            scrollViewStates.Push(state);

            Rect clip = position;
            EventType type = Event.current.type;
            if (type == EventType.Layout) {
                SkipScrollbarIds();
                SkipScrollbarIds();
            } else if (type != EventType.Used) {
                bool needsHorizontal = alwaysShowHorizontal || viewRect.width > clip.width;
                if (needsHorizontal)
                    clip.height -= barHeight;
                bool needsVertical = alwaysShowVertical || viewRect.height > clip.height;
                if (needsVertical)
                    clip.width -= barWidth;
                // The vertical bar may have taken the space that makes the horizontal one necessary.
                if (needsVertical && !needsHorizontal && viewRect.width > clip.width) {
                    needsHorizontal = true;
                    clip.height -= barHeight;
                }
                state.maxOffset = new Vector2(Mathf.Max(viewRect.width - clip.width, 0),
                                              Mathf.Max(viewRect.height - clip.height, 0));

                if (type == EventType.Repaint && background != null && background != GUIStyle.none)
                    background.Draw(position, GUIUtility.IsTouched(position), false,
                                    needsHorizontal && needsVertical, false);

                scrollPosition.x = needsHorizontal
                    ? HorizontalScrollbar(new Rect(position.x,
                                                   position.y + position.height -
                                                       horizontalScrollbar.fixedHeight,
                                                   clip.width, horizontalScrollbar.fixedHeight),
                                          scrollPosition.x, clip.width, 0, viewRect.width,
                                          horizontalScrollbar)
                    : SkipScrollbarIds();
                scrollPosition.y = needsVertical
                    ? VerticalScrollbar(new Rect(clip.x + clip.width + verticalScrollbar.margin.left, clip.y,
                                                 verticalScrollbar.fixedWidth, clip.height),
                                        scrollPosition.y, clip.height, 0, viewRect.height, verticalScrollbar)
                    : SkipScrollbarIds();
            }

            GUIClip.Push(clip, new Vector2(Mathf.Round(-scrollPosition.x - viewRect.x),
                                           Mathf.Round(-scrollPosition.y - viewRect.y)));
            return state.returnedPosition = scrollPosition;
        }

        // A hidden scrollbar still allocates its ids, so that later controls keep theirs. Returns the scroll
        // position of content that fits.
        private static float SkipScrollbarIds() {
            GUIUtility.AllocateControlId(sliderHint, FocusKind.NonInteractive);
            GUIUtility.AllocateControlId(repeatButtonHint, FocusKind.NonInteractive);
            GUIUtility.AllocateControlId(repeatButtonHint, FocusKind.NonInteractive);
            return 0;
        }

        public static void EndScrollView() {
            GUIUtility.RequireGuiCall();
            ScrollViewState state = scrollViewStates.Pop();
            if (state.scrollTargetPending) {
                ScrollToTarget(state);
                state.scrollTargetPending = false;
                // Once the caller has this offset, there is nothing to hand back: the next call may come from the
                // list of another page.
                state.applyPending = state.scrollOffset != state.givenPosition ||
                                     state.scrollOffset != state.returnedPosition;
            }
            GUIClip.Pop(Event.current, Event.current.type);

            Event evt = Event.current;
            if (evt.type == EventType.OtherInput && state.outerRect.Contains(evt.mousePosition)) {
                state.scrollOffset += evt.delta * WheelStep;
                state.applyPending = true;
                evt.Use();
            }
        }

        private static void ScrollToTarget(ScrollViewState state) {
            Rect target = state.scrollTarget;
            Vector2 near = GUIClip.Clip(new Vector2(target.minX, target.minY));
            Vector2 far = GUIClip.Clip(new Vector2(target.maxX, target.maxY));
            Rect visible = state.visibleRect;
            state.scrollOffset = new Vector2(
                ScrollInto(visible.minX, visible.maxX, state.scrollOffset.x, state.maxOffset.x, near.x, far.x),
                ScrollInto(visible.minY, visible.maxY, state.scrollOffset.y, state.maxOffset.y, near.y, far.y));
        }

        // Scrolls as little as possible; a target that does not fit is aligned at its start.
        private static float ScrollInto(float visibleMin, float visibleMax, float offset, float maxOffset,
                                        float targetMin, float targetMax) {
            if (targetMax > visibleMax + offset)
                offset = targetMax - visibleMax;
            return Mathf.Clamp(Mathf.Min(offset, targetMin - visibleMin), 0, maxOffset);
        }

        /// <summary>Scrolls the enclosing scroll view so that this part of its content is visible.</summary>
        public static void ScrollTo(Rect position) {
            ScrollViewState state = scrollViewStates.Peek();
            if (LayoutEngine.IsPlaceholder(position))
                return;
            Vector2 near = GUIClip.Unclip(new Vector2(position.minX, position.minY));
            Vector2 far = GUIClip.Unclip(new Vector2(position.maxX, position.maxY));
            Rect target = Rect.FromMinMax(near.x, near.y, far.x, far.y);
            if (state.scrollTargetPending) {
                Rect other = state.scrollTarget;
                target = Rect.FromMinMax(
                    Mathf.Min(other.minX, target.minX), Mathf.Min(other.minY, target.minY),
                    Mathf.Max(other.maxX, target.maxX), Mathf.Max(other.maxY, target.maxY));
            }
            state.scrollTarget = target;
            state.scrollTargetPending = true;
        }
    }
}
