using System;

namespace OrvelEngine {
    /// <summary>The patches along one axis of a terrain that may be within reach. Never empty.</summary>
    internal struct PatchRange {
        public readonly int first;
        public readonly int last;

        public PatchRange(float eye, float reach, float terrainSize, int patchCount) {
            double center = Math.Round((double)eye * patchCount / terrainSize);
            double around = Math.Floor((double)patchCount * reach / terrainSize) + 2;
            first = ToPatch(center - around, patchCount);
            last = ToPatch(center + around, patchCount);
        }

        // Clamps before the cast, which would overflow for huge distances.
        private static int ToPatch(double index, int patchCount) =>
            index > 0 ? (int)Math.Min(index, patchCount - 1) : 0;
    }
}
