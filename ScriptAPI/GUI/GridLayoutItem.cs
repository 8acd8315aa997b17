namespace OrvelEngine {
    /// <summary>Buttons in rows, all of the size that the largest content needs.</summary>
    internal class GridLayoutItem : LayoutItem {
        private const float Unknown = -1;

        public GridLayoutItem(ControlContent[] contents, int xCount, GUIStyle buttonStyle,
                              LayoutHint[] options)
            : base(0, 0, 0, 0, buttonStyle, options) {
            if (xCount == 0 || contents.Length == 0)
                return;
            int rows = ButtonGrid.CountRows(contents.Length, xCount);
            float gapsX = Mathf.Max(margins.left, margins.right) * (xCount - 1);
            float gapsY = Mathf.Max(margins.top, margins.bottom) * (rows - 1);

            float minButtonWidth = SizeOfOne(style.fixedWidth, minWidth, gapsX, xCount);
            float maxButtonWidth = SizeOfOne(style.fixedWidth, maxWidth, gapsX, xCount);
            float minButtonHeight = SizeOfOne(style.fixedHeight, minHeight, gapsY, rows);
            float maxButtonHeight = SizeOfOne(style.fixedHeight, maxHeight, gapsY, rows);
            if (minButtonWidth == Unknown || maxButtonWidth == Unknown || minButtonHeight == Unknown ||
                maxButtonHeight == Unknown) {
                Vector2 size = LargestSize(contents);
                FillIn(ref minButtonWidth, ref maxButtonWidth, size.x);
                FillIn(ref minButtonHeight, ref maxButtonHeight, size.y);
            }

            minWidth = minButtonWidth * xCount + gapsX;
            maxWidth = maxButtonWidth * xCount + gapsX;
            minHeight = minButtonHeight * rows + gapsY;
            maxHeight = maxButtonHeight * rows + gapsY;
        }

        // The size of the whole grid is 0 unless a hint sets it.
        private static float SizeOfOne(float fixedSize, float sizeOfAll, float gaps, int count) =>
            fixedSize != 0   ? fixedSize
            : sizeOfAll != 0 ? (sizeOfAll - gaps) / count
                             : Unknown;

        private Vector2 LargestSize(ControlContent[] contents) {
            var largest = new Vector2();
            foreach (ControlContent content in contents) {
                Vector2 size = style.CalcSize(content);
                largest.x = Mathf.Max(largest.x, size.x);
                largest.y = Mathf.Max(largest.y, size.y);
            }
            return largest;
        }

        private static void FillIn(ref float min, ref float max, float natural) {
            if (min == Unknown)
                min = max == Unknown ? natural : Mathf.Min(natural, max);
            if (max == Unknown)
                max = Mathf.Max(natural, min);
        }
    }
}
