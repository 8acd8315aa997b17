namespace OrvelEngine {
    /// <summary>Computes the rectangles of a grid of buttons.</summary>
    internal class ButtonGrid {
        // A point more than about 3162 pixels from every cell selects none.
        private const float GreatestSquaredDistance = 10000000;

        private readonly int count, xCount;
        private readonly GUIStyle style, first, middle, last;

        /// <summary>The first, the middle and the last button may look different.</summary>
        public ButtonGrid(int count, int xCount, GUIStyle style, GUIStyle first, GUIStyle middle,
                          GUIStyle last) {
            this.count = count;
            this.xCount = xCount;
            this.style = style;
            this.first = first;
            this.middle = middle;
            this.last = last;
        }

        public GUIStyle StyleOf(int index) =>
            count == 1 ? style : index == 0 ? first : index == count - 1 ? last : middle;

        public static int CountRows(int count, int xCount) => (count + xCount - 1) / xCount;

        public Rect[] CellRects(Rect area) {
            int rows = CountRows(count, xCount);
            float rowGap = Mathf.Max(style.margin.top, style.margin.bottom);
            float width = style.fixedWidth != 0 ? style.fixedWidth
                                                : (area.width - TotalHorizontalSpacing()) / xCount;
            float height = style.fixedHeight != 0 ? style.fixedHeight
                                                  : (area.height - rowGap * (rows - 1)) / rows;
            var cells = new Rect[count];
            float x = area.x, y = area.y;
            for (int i = 0; i < count; ++i) {
                float left = Mathf.Round(x);
                cells[i] = new Rect(left, y, Mathf.Round(x + width) - left, height);
                x = left + width + GapBetween(StyleOf(i), StyleOf(i + 1));
                if ((i + 1) % xCount == 0) {
                    x = area.x;
                    y += height + rowGap;
                }
            }
            return cells;
        }

        /// <summary>The sum of the gaps between the cells of one row.</summary>
        public int TotalHorizontalSpacing() {
            if (xCount < 2)
                return 0;
            if (xCount == 2)
                return GapBetween(first, last);
            return GapBetween(first, middle) + GapBetween(middle, last) +
                   (xCount - 3) * GapBetween(middle, middle);
        }

        private static int GapBetween(GUIStyle left, GUIStyle right) =>
            Mathf.Max(left.margin.right, right.margin.left);

        /// <summary>Returns -1 when no cell contains the point.</summary>
        public static int CellUnder(Rect[] cells, Vector2 point) {
            for (int i = 0; i < cells.Length; ++i) {
                if (cells[i].Contains(point))
                    return i;
            }
            return -1;
        }

        public static int CellNearest(Rect[] cells, Vector2 point) {
            int nearest = CellUnder(cells, point);
            if (nearest != -1)
                return nearest;
            float least = GreatestSquaredDistance;
            for (int i = 0; i < cells.Length; ++i) {
                var inside = new Vector2(Mathf.Clamp(point.x, cells[i].minX, cells[i].maxX),
                                         Mathf.Clamp(point.y, cells[i].minY, cells[i].maxY));
                float distance = (point - inside).lengthSquared;
                if (distance < least) {
                    least = distance;
                    nearest = i;
                }
            }
            return nearest;
        }
    }
}
