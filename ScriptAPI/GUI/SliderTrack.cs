namespace OrvelEngine {
    /// <summary>Maps between a slider's values and positions along its track.</summary>
    internal struct SliderTrack {
        private const float HorizontalThumbSize = 12;

        private readonly float start, end;
        private readonly float thumbSize;
        // The distance from the slider's start to the track's.
        private readonly float padding;
        /// <summary>Clamped to the range.</summary>
        public readonly float value;
        /// <summary>How much of the range the thumb covers.</summary>
        public readonly float size;
        public readonly float pixelsPerValue;
        public readonly Rect thumbRect;
        /// <summary>The mouse position along the slider, from its start.</summary>
        public readonly float mouse;
        public readonly bool isMouseBeyondThumb;

        public SliderTrack(Rect position, float value, float size, float start, float end, GUIStyle slider,
                           GUIStyle thumb, bool horizontal) {
            this.start = start;
            this.end = end;
            this.size = LimitSize(size, start, end);
            this.value = Clamp(value, size, start, end);

            Rect room = slider.padding.Remove(position);
            float naturalThumbSize = horizontal            ? HorizontalThumbSize
                                     : thumb.fixedHeight != 0 ? thumb.fixedHeight
                                                              : thumb.padding.vertical;
            float length = (horizontal ? room.width : room.height) - naturalThumbSize;
            // An empty range has its thumb at the start.
            pixelsPerValue = start == end ? 0 : length / (end - start);
            thumbSize = this.size * Mathf.Abs(pixelsPerValue) + naturalThumbSize;
            // In a descending range the thumb starts at the greatest value that it covers.
            float thumbStart =
                (start < end ? this.value - start : this.value + this.size - start) * pixelsPerValue;

            Vector2 mousePosition = Event.current.mousePosition;
            padding = horizontal ? slider.padding.left : slider.padding.top;
            if (horizontal) {
                thumbRect = new Rect(room.x + thumbStart, room.y, thumbSize, room.height);
                mouse = mousePosition.x - position.x;
                isMouseBeyondThumb = mousePosition.x > thumbRect.maxX;
            } else {
                thumbRect = new Rect(room.x, room.y + thumbStart, room.width, thumbSize);
                mouse = mousePosition.y - position.y;
                isMouseBeyondThumb = mousePosition.y > thumbRect.maxY;
            }
        }

        /// <summary>-1 for a descending range.</summary>
        public int direction => end < start ? -1 : 1;

        /// <summary>The value that puts the middle of the thumb under the mouse.</summary>
        public float ValueAtMouse() => (mouse - padding - thumbSize * 0.5f) / pixelsPerValue + start;

        public float Clamp(float value) => Clamp(value, size, start, end);

        public static float Clamp(float value, float size, float start, float end) {
            float low = Mathf.Min(start, end), high = Mathf.Max(start, end);
            return Mathf.Clamp(value, low, high - LimitSize(size, start, end));
        }

        // The visible size cannot exceed the range.
        private static float LimitSize(float size, float start, float end) =>
            Mathf.Min(size, Mathf.Abs(end - start));
    }
}
