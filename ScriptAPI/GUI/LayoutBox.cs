using System;
using System.Text;

namespace OrvelEngine {
    /// <summary>
    /// A column or row of layout items. It takes its size limits from them, and distributes its final size
    /// among them.
    /// </summary>
    internal class LayoutBox : LayoutItem {
        private const int DebugIndentStep = 4;

        // The total size of the items, with the margins between them.
        private struct Content {
            public float min, max;
            public int stretch;
            // The margins at both ends.
            public float near, far;
        }

        // From the style, or taken over from the items.
        private readonly RectOffset ownMargin = new RectOffset();

        /// <summary>The others follow by their nextItem.</summary>
        public LayoutItem firstItem { get; private set; }

        public bool vertical = true;
        /// <summary>The content is drawn in a GUI group, so its positions are relative to the box.</summary>
        public bool originAtZero;
        /// <summary>The id of the automatic-layout window whose root this is.</summary>
        public int windowId = GUI.NoWindow;
        public bool isWindow => windowId != GUI.NoWindow;

        private int spacing;
        private bool widthHinted, heightHinted;
        private Content contentWidth, contentHeight;
        private LayoutItem lastItem;
        private int itemCount;
        // The item that GetNext returned last.
        private LayoutItem currentItem;

        public LayoutBox() : base(0, 0, 0, 0, GUIStyle.none) {}
        public LayoutBox(GUIStyle style) : base(0, 0, 0, 0, style) {}

        protected override void ApplyStyleSettings(GUIStyle style) {
            base.ApplyStyleSettings(style);
            ownMargin.CopyFrom(style.margin);
            margins = ownMargin;
        }

        public override void ApplyOptions(LayoutHint[] options) {
            base.ApplyOptions(options);
            if (options == null)
                return;
            foreach (LayoutHint hint in options) {
                switch (hint.kind) {
                    case LayoutHintKind.FixedWidth:
                    case LayoutHintKind.MinWidth:
                    case LayoutHintKind.MaxWidth: widthHinted = true; break;
                    case LayoutHintKind.FixedHeight:
                    case LayoutHintKind.MinHeight:
                    case LayoutHintKind.MaxHeight: heightHinted = true; break;
                    case LayoutHintKind.Spacing: spacing = (int)hint.value; break;
                }
            }
        }

        public void Add(LayoutItem item) {
            if (lastItem == null)
                firstItem = item;
            else
                lastItem.nextItem = item;
            lastItem = item;
            ++itemCount;
        }

        public void ResetCursor() { currentItem = null; }

        /// <summary>
        /// The items come in the order in which the layout event made them, so all events must make the same
        /// calls.
        /// </summary>
        public LayoutItem GetNext() {
            LayoutItem next = currentItem == null ? firstItem : currentItem.nextItem;
            if (next != null)
                return currentItem = next;
            throw new ArgumentException("There is no control " + itemCount + " in a layout group of " +
                                        itemCount + " during " + Event.current.type +
                                        ". Call the same controls as in the layout event before it.");
        }

        /// <summary>The rectangle of the item that GetNext returned last.</summary>
        public Rect LastRect() {
            if (currentItem != null)
                return currentItem.rect;
            Debug.LogAsError("The first control of a layout group has none before it.");
            return LayoutEngine.placeholderRect;
        }

        public override void CalcWidth() {
            if (firstItem == null) {
                minWidth = maxWidth = EmptySize(true);
                return;
            }
            for (LayoutItem item = firstItem; item != null; item = item.nextItem)
                item.CalcWidth();
            contentWidth = vertical ? MeasureWidest() : MeasureInLine(true);

            float room = 0;
            // A hint for the height also makes the group keep its items' side margins within itself.
            if (style != GUIStyle.none || heightHinted) {
                room = Mathf.Max(style.padding.left, contentWidth.near) +
                       Mathf.Max(style.padding.right, contentWidth.far);
            } else {
                ownMargin.left = (int)contentWidth.near;
                ownMargin.right = (int)contentWidth.far;
            }
            FitAround(contentWidth, room, style.fixedWidth, style.stretchWidth, ref minWidth, ref maxWidth,
                      ref stretchWidth);
        }

        public override void CalcHeight() {
            if (firstItem == null) {
                minHeight = maxHeight = EmptySize(false);
                return;
            }
            for (LayoutItem item = firstItem; item != null; item = item.nextItem)
                item.CalcHeight();
            contentHeight = vertical ? MeasureInLine(false) : MeasureHighest();

            float room = 0;
            if (style != GUIStyle.none || widthHinted) {
                room = Mathf.Max(style.padding.top, contentHeight.near) +
                       Mathf.Max(style.padding.bottom, contentHeight.far);
            } else {
                ownMargin.top = (int)contentHeight.near;
                ownMargin.bottom = (int)contentHeight.far;
            }
            FitAround(contentHeight, room, style.fixedHeight, style.stretchHeight, ref minHeight,
                      ref maxHeight, ref stretchHeight);
        }

        // As in a group with items, a negative padding counts as none.
        private float EmptySize(bool horizontal) =>
            Math.Max(Near(style.padding, horizontal), 0) + Math.Max(Far(style.padding, horizontal), 0);

        // A maximum of 0 means none is set: the group then stretches as its items do.
        private static void FitAround(Content content, float room, float fixedSize, bool stretches,
                                      ref float min, ref float max, ref int stretch) {
            min = Mathf.Max(min, content.min + room);
            if (max == 0) {
                stretch += content.stretch + (stretches ? 1 : 0);
                max = content.max + room;
            } else {
                stretch = 0;
            }
            max = Mathf.Max(max, min);
            if (fixedSize != 0) {
                min = max = fixedSize;
                stretch = 0;
            }
        }

        // Measures the items along the group's direction.
        private Content MeasureInLine(bool horizontal) {
            var content = new Content { near = Near(firstItem.margins, horizontal) };
            bool isFirst = true;
            for (LayoutItem item = firstItem; item != null; item = item.nextItem) {
                float gap = 0;
                if (!IsSpacer(item)) {
                    gap = isFirst ? 0 : GapBefore(item, content.far, horizontal);
                    content.far = Far(item.margins, horizontal);
                    isFirst = false;
                }
                content.min += gap + (horizontal ? item.minWidth : item.minHeight);
                content.max += gap + (horizontal ? item.maxWidth : item.maxHeight);
                content.stretch += horizontal ? item.stretchWidth : item.stretchHeight;
            }
            return content;
        }

        // Measures a column's width. The smallest margins of its items become the column's.
        private Content MeasureWidest() {
            Content content = FindLeastMargins(true);
            for (LayoutItem item = firstItem; item != null; item = item.nextItem) {
                float margin = IsSpacer(item) ? 0 : item.margins.horizontal;
                if (!IsSpacer(item)) {
                    content.min = Mathf.Max(content.min, item.minWidth + margin);
                    content.max = Mathf.Max(content.max, item.maxWidth + margin);
                }
                content.stretch += item.stretchWidth;
            }
            content.min -= content.near + content.far;
            content.max -= content.near + content.far;
            return content;
        }

        // Measures a row's height, without its items' margins.
        private Content MeasureHighest() {
            Content content = FindLeastMargins(false);
            for (LayoutItem item = firstItem; item != null; item = item.nextItem) {
                if (!IsSpacer(item)) {
                    content.min = Mathf.Max(content.min, item.minHeight);
                    content.max = Mathf.Max(content.max, item.maxHeight);
                }
                content.stretch += item.stretchHeight;
            }
            return content;
        }

        private Content FindLeastMargins(bool horizontal) {
            var content = new Content();
            bool isFirst = true;
            for (LayoutItem item = firstItem; item != null; item = item.nextItem) {
                if (IsSpacer(item))
                    continue;
                float near = Near(item.margins, horizontal), far = Far(item.margins, horizontal);
                content.near = isFirst ? near : Mathf.Min(content.near, near);
                content.far = isFirst ? far : Mathf.Min(content.far, far);
                isFirst = false;
            }
            return content;
        }

        public override void SetHorizontal(float x, float width) {
            base.SetHorizontal(x, width);
            if (originAtZero)
                x = 0;
            if (vertical)
                PlaceSideBySide(x, width, true);
            else
                PlaceInLine(x, width, contentWidth, true);
        }

        public override void SetVertical(float y, float height) {
            base.SetVertical(y, height);
            if (originAtZero)
                y = 0;
            if (vertical)
                PlaceInLine(y, height, contentHeight, false);
            else
                PlaceSideBySide(y, height, false);
        }

        // Across the group's direction every item gets the full size, less its margins.
        private void PlaceSideBySide(float start, float size, bool horizontal) {
            for (LayoutItem item = firstItem; item != null; item = item.nextItem) {
                float near = Near(item.margins, horizontal), far = Far(item.margins, horizontal);
                if (style != GUIStyle.none) {
                    near = Mathf.Max(near, Near(style.padding, horizontal));
                    far = Mathf.Max(far, Far(style.padding, horizontal));
                } else {
                    // The items' margins include the group's own.
                    near -= Near(ownMargin, horizontal);
                    far -= Far(ownMargin, horizontal);
                }
                float itemSize = size - near - far;
                if (horizontal && item.stretchWidth == 0)
                    itemSize = Mathf.Clamp(itemSize, item.minWidth, item.maxWidth);
                else if (!horizontal && item.stretchHeight == 0)
                    itemSize = Mathf.Clamp(itemSize, item.minHeight, item.maxHeight);
                Place(item, start + near, itemSize, horizontal);
            }
        }

        // Every item is interpolated by the same fraction between its minimum and maximum size; the remaining
        // space goes to the items that stretch.
        private void PlaceInLine(float start, float size, Content content, bool horizontal) {
            if (firstItem == null)
                return;
            if (style != GUIStyle.none) {
                float near = Mathf.Max(Near(style.padding, horizontal), Near(firstItem.margins, horizontal));
                float far = Mathf.Max(Far(style.padding, horizontal), Far(lastItem.margins, horizontal));
                start += near;
                size -= near + far;
            }
            float part = content.min == content.max
                ? 0
                : Mathf.ClampToUnit((size - content.min) / (content.max - content.min));
            float spare = size > content.max && content.stretch > 0 ? (size - content.max) / content.stretch
                                                                    : 0;
            float lastFar = 0;
            bool isFirst = true;
            for (LayoutItem item = firstItem; item != null; item = item.nextItem) {
                if (!IsSpacer(item)) {
                    start += isFirst ? 0 : GapBefore(item, lastFar, horizontal);
                    lastFar = Far(item.margins, horizontal);
                    isFirst = false;
                }
                float itemSize = horizontal
                    ? Mathf.Lerp(item.minWidth, item.maxWidth, part) + spare * item.stretchWidth
                    : Mathf.Lerp(item.minHeight, item.maxHeight, part) + spare * item.stretchHeight;
                Place(item, Mathf.Round(start), Mathf.Round(itemSize), horizontal);
                start += itemSize;
            }
        }

        private static void Place(LayoutItem item, float start, float size, bool horizontal) {
            if (horizontal)
                item.SetHorizontal(start, size);
            else
                item.SetVertical(start, size);
        }

        // No margins are kept next to spaces.
        private static bool IsSpacer(LayoutItem item) => item.style == LayoutEngine.spacerStyle;
        private float GapBefore(LayoutItem item, float lastFar, bool horizontal) =>
            Mathf.Max(lastFar, Near(item.margins, horizontal)) + spacing;

        private static int Near(RectOffset offset, bool horizontal) => horizontal ? offset.left : offset.top;
        private static int Far(RectOffset offset, bool horizontal) =>
            horizontal ? offset.right : offset.bottom;

        public override string ToString() {
            var text = new StringBuilder(base.ToString());
            text.Append(", content height ").Append(contentHeight.min).Append(" {\n");
            debugIndent += DebugIndentStep;
            for (LayoutItem item = firstItem; item != null; item = item.nextItem)
                text.Append(item).Append('\n');
            debugIndent -= DebugIndentStep;
            return text.Append(' ', debugIndent).Append('}').ToString();
        }
    }
}
