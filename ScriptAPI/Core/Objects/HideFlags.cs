using System;

namespace OrvelEngine {
    /// <summary>Flags that exempt an object from the usual treatment; only the low four bits are stored.</summary>
    [Flags]
    public enum HideFlags {
        None = 0,
        /// <summary>Survives scene loads, is never collected as unused, and searches skip it.</summary>
        Kept = 4,
        /// <summary>Created at run time by the engine for its own use.</summary>
        EngineOwned = 13
    }
}
