using System;

namespace OrvelEngine {
    [Flags]
    public enum TerrainRenderFlags {
        Heightmap = 1,
        Trees = 2,
        Details = 4,
        All = 7
    }
}
