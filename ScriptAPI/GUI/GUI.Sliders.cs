namespace OrvelEngine {
    // Sliders and scrollbars.
    public static partial class GUI {
        // A press beside a scrollbar's thumb scrolls by this fraction of the visible size.
        private const float PageStep = 0.9f;
        // How far the arrows of a scrollbar scroll in a frame.
        private const float ScrollStepSize = 10;

        private static readonly int sliderHint = "Slider".GetHashCode();


        /// <summary>Lets the user choose a value between the two ends.</summary>
        public static float HorizontalSlider(Rect position, float value, float leftValue, float rightValue) =>
            HorizontalSlider(position, value, leftValue, rightValue, skin.horizontalSlider,
                             skin.horizontalSliderThumb);
        public static float HorizontalSlider(Rect position, float value, float leftValue, float rightValue,
                                             GUIStyle slider, GUIStyle thumb) =>
            Slider(position, value, 0, leftValue, rightValue, slider, thumb, true, FocusKind.MouseOnly);

        public static float VerticalSlider(Rect position, float value, float topValue, float bottomValue) =>
            VerticalSlider(position, value, topValue, bottomValue, skin.verticalSlider,
                           skin.verticalSliderThumb);
        public static float VerticalSlider(Rect position, float value, float topValue, float bottomValue,
                                           GUIStyle slider, GUIStyle thumb) =>
            Slider(position, value, 0, topValue, bottomValue, slider, thumb, false, FocusKind.MouseOnly);

        /// <summary>The size is the visible part of the range; the value is where that part begins.</summary>
        public static float HorizontalScrollbar(Rect position, float value, float size, float leftValue,
                                                float rightValue) =>
            Scrollbar(position, value, size, leftValue, rightValue, skin.horizontalScrollbar,
                      skin.horizontalScrollbarThumb, skin.horizontalScrollbarLeftButton,
                      skin.horizontalScrollbarRightButton, true);
        /// <summary>
        /// The skin has the thumb and the arrows of a style "bar" as "barthumb", "barleftbutton" and
        /// "barrightbutton".
        /// </summary>
        public static float HorizontalScrollbar(Rect position, float value, float size, float leftValue,
                                                float rightValue, GUIStyle style) =>
            Scrollbar(position, value, size, leftValue, rightValue, style,
                      ScrollbarPart(style, "thumb"), ScrollbarPart(style, "leftbutton"),
                      ScrollbarPart(style, "rightbutton"), true);

        public static float VerticalScrollbar(Rect position, float value, float size, float topValue,
                                              float bottomValue) =>
            Scrollbar(position, value, size, topValue, bottomValue, skin.verticalScrollbar,
                      skin.verticalScrollbarThumb, skin.verticalScrollbarUpButton,
                      skin.verticalScrollbarDownButton, false);
        /// <summary>The arrows of a style "bar" are "barupbutton" and "bardownbutton".</summary>
        public static float VerticalScrollbar(Rect position, float value, float size, float topValue,
                                              float bottomValue, GUIStyle style) =>
            Scrollbar(position, value, size, topValue, bottomValue, style,
                      ScrollbarPart(style, "thumb"), ScrollbarPart(style, "upbutton"),
                      ScrollbarPart(style, "downbutton"), false);

        // A style without a name, such as GUIStyle.none, hides the whole bar.
        private static GUIStyle ScrollbarPart(GUIStyle bar, string part) =>
            string.IsNullOrEmpty(bar.name) ? GUIStyle.none : skin.GetStyle(bar.name + part);

        // A value outside the range is returned unchanged until the user moves the thumb.
        private static float Slider(Rect position, float value, float size, float start, float end,
                                    GUIStyle slider, GUIStyle thumb, bool horizontal, FocusKind focus) {
            GUIUtility.RequireGuiCall();
            int id = GUIUtility.AllocateControlId(sliderHint, focus);
            var state = (SliderState)GUIUtility.ControlState(typeof(SliderState), id);
            if (slider == null || thumb == null)
                return value;

            var track = new SliderTrack(position, value, size, start, end, slider, thumb, horizontal);
            Event evt = Event.current;
            switch (evt.GetTypeForControl(id)) {
                case EventType.MouseDown:
                    if (!position.Contains(evt.mousePosition) || start == end)
                        break;
                    GUIUtility.capturedControl = id;
                    evt.Use();
                    return PressSlider(state, track, value);
                case EventType.MouseDrag:
                    if (GUIUtility.capturedControl != id || !state.dragging)
                        break;
                    changed = true;
                    evt.Use();
                    return track.Clamp(state.dragStartValue +
                                       (track.mouse - state.dragStartPosition) / track.pixelsPerValue);
                case EventType.MouseUp:
                    if (GUIUtility.capturedControl != id)
                        break;
                    GUIUtility.capturedControl = 0;
                    evt.Use();
                    break;
                case EventType.Repaint:
                    slider.Draw(position, ControlContent.empty, id);
                    thumb.Draw(track.thumbRect, ControlContent.empty, id);
                    break;
            }
            return value;
        }

        private static float PressSlider(SliderState state, SliderTrack track, float value) {
            bool isOnThumb = track.thumbRect.Contains(Event.current.mousePosition);
            state.dragging = isOnThumb || track.size == 0;
            state.dragStartPosition = track.mouse;
            if (isOnThumb) {
                state.dragStartValue = track.value;
                return value;
            }
            // A slider's thumb jumps under the finger; a scrollbar's moves by a page.
            changed = true;
            float result = track.size == 0
                ? track.ValueAtMouse()
                : value + track.size * PageStep * (track.isMouseBeyondThumb ? 1 : -1) * track.direction;
            state.dragStartValue = track.Clamp(result);
            return state.dragStartValue;
        }

        private static float Scrollbar(Rect position, float value, float size, float left, float right,
                                       GUIStyle bar, GUIStyle thumb, GUIStyle leftButton,
                                       GUIStyle rightButton, bool horizontal) {
            GUIUtility.RequireGuiCall();
            Rect track = position, minButton = position, maxButton = position;
            if (horizontal) {
                minButton.width = leftButton.fixedWidth;
                maxButton.minX = position.maxX - rightButton.fixedWidth;
                track = Rect.FromMinMax(minButton.maxX, position.minY, maxButton.minX, position.maxY);
            } else {
                minButton.height = leftButton.fixedHeight;
                maxButton.minY = position.maxY - rightButton.fixedHeight;
                track = Rect.FromMinMax(position.minX, minButton.maxY, position.maxX, maxButton.minY);
            }

            value = Slider(track, value, size, left, right, bar, thumb, horizontal,
                           FocusKind.NonInteractive);
            float step = left < right ? ScrollStepSize : -ScrollStepSize;
            if (RepeatButton(minButton, ControlContent.empty, leftButton, FocusKind.NonInteractive)) {
                value -= step;
                changed = true;
            }
            if (RepeatButton(maxButton, ControlContent.empty, rightButton, FocusKind.NonInteractive)) {
                value += step;
                changed = true;
            }
            return SliderTrack.Clamp(value, size, left, right);
        }
    }
}
