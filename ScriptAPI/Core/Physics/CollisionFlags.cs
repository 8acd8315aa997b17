using System;

namespace OrvelEngine {
    /// <summary>Where a character touched something.</summary>
    [Flags]
    public enum CollisionFlags {
        None = 0,
        Sides = 1,
        Above = 2,
        Below = 4
    }
}
