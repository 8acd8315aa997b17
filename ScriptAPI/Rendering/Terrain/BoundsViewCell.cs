namespace OrvelEngine {
    /// <summary>
    /// Classifies the side from which a box is seen. From above, the plane around it is divided into nine
    /// cells, numbered row by row from the far left, with the box in the middle.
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
