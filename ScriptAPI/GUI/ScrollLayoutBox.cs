namespace OrvelEngine {
    /// <summary>The content of a scroll view, which may be larger than the view.</summary>
    internal class ScrollLayoutBox : LayoutBox {
        // The upper limit of a scroll view's minimum height.
        private const float GreatestMinHeight = 32;

        public GUIStyle horizontalScrollbar, verticalScrollbar;
        /// <summary>Shown even if the content fits.</summary>
        public bool alwaysShowHorizontal, alwaysShowVertical;

        /// <summary>The size of the content, which may lie partly out of sight.</summary>
        public float clientWidth { get; private set; }
        public float clientHeight { get; private set; }

        // The minimum size of the content.
        private float calcMinWidth, calcMinHeight;
        private bool needsHorizontalScrollbar, needsVerticalScrollbar;

        public override void CalcWidth() {
            float hintedMin = minWidth, hintedMax = maxWidth;
            minWidth = maxWidth = 0;
            base.CalcWidth();
            calcMinWidth = minWidth;
            // Whether the bar is needed shows only when the heights are known.
            minWidth += VerticalScrollbarWidth();
            maxWidth += VerticalScrollbarWidth();
            if (hintedMin != 0)
                minWidth = hintedMin;
            if (hintedMax != 0) {
                maxWidth = hintedMax;
                stretchWidth = 0;
            }
        }

        public override void SetHorizontal(float x, float width) {
            float room = needsVerticalScrollbar || alwaysShowVertical ? width - VerticalScrollbarWidth() : width;
            needsHorizontalScrollbar = room < calcMinWidth;
            clientWidth = Mathf.Max(room, calcMinWidth);
            base.SetHorizontal(x, clientWidth);
            rect.width = width;
        }

        public override void CalcHeight() {
            float hintedMin = minHeight, hintedMax = maxHeight;
            minHeight = maxHeight = 0;
            base.CalcHeight();
            calcMinHeight = minHeight;
            minHeight = Mathf.Min(minHeight + HorizontalScrollbarHeight(), GreatestMinHeight);
            maxHeight += HorizontalScrollbarHeight();
            if (hintedMin != 0)
                minHeight = hintedMin;
            if (hintedMax != 0) {
                maxHeight = hintedMax;
                stretchHeight = 0;
            }
        }

        public override void SetVertical(float y, float height) {
            if (height - HorizontalScrollbarHeight() < calcMinHeight && !needsVerticalScrollbar) {
                // The scrollbar narrows the content, so wrapped text may become higher.
                needsVerticalScrollbar = true;
                SetHorizontal(rect.x, rect.width);
                CalcHeight();
            }
            clientHeight = Mathf.Max(height - HorizontalScrollbarHeight(), calcMinHeight);
            base.SetVertical(y, clientHeight);
            rect.height = height;
        }

        private float VerticalScrollbarWidth() => verticalScrollbar.fixedWidth + verticalScrollbar.margin.left;
        // 0 while there is none.
        private float HorizontalScrollbarHeight() =>
            needsHorizontalScrollbar || alwaysShowHorizontal
                ? horizontalScrollbar.fixedHeight + horizontalScrollbar.margin.top
                : 0;
    }
}
