using System;

namespace OrvelEngine {
    /// <summary>What changed in a terrain's data.</summary>
    [Flags]
    public enum TerrainChangedFlags {
        Heightmap = 1,
        Prototypes = 2,
        Placement = 4,
        /// <summary>Heights changed, but the levels of detail have not been recomputed.</summary>
        DelayedHeights = 0x20,
        Everything = 0x40
    }
}
