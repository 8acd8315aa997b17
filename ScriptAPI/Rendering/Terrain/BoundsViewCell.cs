namespace OrvelEngine {
    /// <summary>
    /// Tells from which side a box is seen: the plane around it, seen from above, falls into nine cells, row
    /// by row from its far left, with the box itself in the middle.
    /// </summary>
    internal static class BoundsViewCell {
        public const int Inside = 4;

        /// <summary>From the box towards each cell.</summary>
        public static readonly Vector3[] directions = {
            new Vector3(-1, 0, 1), new Vector3(0, 0, 1), new Vector3(1, 0, 1),
            new Vector3(-1, 0, 0), new Vector3(0, 0, 0), new Vector3(1, 0, 0),
            new Vector3(-1, 0, -1), new Vector3(0, 0, -1), new Vector3(1, 0, -1)
        };

        public static int Classify(Bounds box, Vector3 point) {
            Vector3 min = box.min, max = box.max;
            int column = point.x > max.x ? 2 : point.x > min.x ? 1 : 0;
            int row = point.z > max.z ? 0 : point.z > min.z ? 1 : 2;
            return column + 3 * row;
        }
    }
}
