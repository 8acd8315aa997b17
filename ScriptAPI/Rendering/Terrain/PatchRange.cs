using System;

namespace OrvelEngine {
    /// <summary>
    /// The patches along one side of a terrain that may lie within reach, the nearest ones at least.
    /// </summary>
    internal struct PatchRange {
        public readonly int first;
        public readonly int last;

        public PatchRange(float eye, float reach, float terrainSize, int patchCount) {
            int center = (int)Math.Round((double)eye * patchCount / terrainSize);
            int around = (int)Math.Floor((double)patchCount * reach / terrainSize) + 2;
            first = Mathf.Clamp(center - around, 0, patchCount - 1);
            last = Mathf.Clamp(center + around, 0, patchCount - 1);
        }
    }
}
