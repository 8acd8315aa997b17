using System;

namespace OrvelEngine {
    /// <summary>How the engine treats an object apart from others; it keeps the low four bits.</summary>
    [Flags]
    public enum HideFlags {
        None = 0,
        /// <summary>Survives scene loads, is never collected as unused, and searches skip it.</summary>
        Kept = 4,
        /// <summary>Made at run time by the engine for itself: neither shown nor saved.</summary>
        EngineOwned = 13
    }
}
