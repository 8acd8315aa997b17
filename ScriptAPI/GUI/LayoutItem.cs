namespace OrvelEngine {
    /// <summary>
    /// One control in automatic layout: its size limits and, after the layout pass, its rectangle.
    /// </summary>
    internal class LayoutItem {
        // The indentation of nested items in ToString.
        protected static int debugIndent;

        private GUIStyle itemStyle;

        public float minWidth, maxWidth;
        public float minHeight, maxHeight;
        /// <summary>The item's weight when spare space is distributed; 0 keeps its size.</summary>
        public int stretchWidth, stretchHeight;
        public Rect rect;
        /// <summary>The space between the item and its neighbours.</summary>
        public RectOffset margins;
        /// <summary>The item after this one in the same group.</summary>
        public LayoutItem nextItem;

        public LayoutItem(float minWidth, float maxWidth, float minHeight, float maxHeight, GUIStyle style) {
            this.minWidth = minWidth;
            this.maxWidth = maxWidth;
            this.minHeight = minHeight;
            this.maxHeight = maxHeight;
            this.style = style ?? GUIStyle.none;
        }
        public LayoutItem(float minWidth, float maxWidth, float minHeight, float maxHeight, GUIStyle style,
                          LayoutHint[] options)
            : this(minWidth, maxWidth, minHeight, maxHeight, style) {
            ApplyOptions(options);
        }

        public GUIStyle style { get { return itemStyle; } set { ApplyStyleSettings(value); } }

        // Called in this order, because an item's height may depend on its width.
        public virtual void CalcWidth() {}
        public virtual void SetHorizontal(float x, float width) {
            rect.x = x;
            rect.width = width;
        }
        public virtual void CalcHeight() {}
        public virtual void SetVertical(float y, float height) {
            rect.y = y;
            rect.height = height;
        }

        protected virtual void ApplyStyleSettings(GUIStyle style) {
            stretchWidth = style.fixedWidth == 0 && style.stretchWidth ? 1 : 0;
            stretchHeight = style.fixedHeight == 0 && style.stretchHeight ? 1 : 0;
            margins = style.margin;
            itemStyle = style;
        }

        public virtual void ApplyOptions(LayoutHint[] options) {
            if (options == null)
                return;
            foreach (LayoutHint hint in options)
                ApplyOption(hint);
            if (maxWidth != 0 && maxWidth < minWidth)
                maxWidth = minWidth;
            if (maxHeight != 0 && maxHeight < minHeight)
                maxHeight = minHeight;
        }

        private void ApplyOption(LayoutHint hint) {
            switch (hint.kind) {
                case LayoutHintKind.FixedWidth:
                    minWidth = maxWidth = (float)hint.value;
                    stretchWidth = 0;
                    break;
                case LayoutHintKind.FixedHeight:
                    minHeight = maxHeight = (float)hint.value;
                    stretchHeight = 0;
                    break;
                case LayoutHintKind.MinWidth:
                    minWidth = (float)hint.value;
                    maxWidth = Mathf.Max(maxWidth, minWidth);
                    break;
                case LayoutHintKind.MaxWidth:
                    maxWidth = (float)hint.value;
                    minWidth = Mathf.Min(minWidth, maxWidth);
                    stretchWidth = 0;
                    break;
                case LayoutHintKind.MinHeight:
                    minHeight = (float)hint.value;
                    maxHeight = Mathf.Max(maxHeight, minHeight);
                    break;
                case LayoutHintKind.MaxHeight:
                    maxHeight = (float)hint.value;
                    minHeight = Mathf.Min(minHeight, maxHeight);
                    stretchHeight = 0;
                    break;
                case LayoutHintKind.StretchWidth: stretchWidth = (int)hint.value; break;
                case LayoutHintKind.StretchHeight: stretchHeight = (int)hint.value; break;
            }
        }

        public override string ToString() =>
            new string(' ', debugIndent) +
            Text.Format("{0} ({1}): x {2} to {3}, y {4} to {5}, width {6} to {7}{8}, height {9} to {10}{11}",
                        style.name ?? "no style", GetType().Name, rect.minX, rect.maxX, rect.minY, rect.maxY,
                        minWidth, maxWidth, stretchWidth != 0 ? "+" : "", minHeight, maxHeight,
                        stretchHeight != 0 ? "+" : "");
    }
}
