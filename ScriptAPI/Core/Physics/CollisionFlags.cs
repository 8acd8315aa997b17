using System;

namespace OrvelEngine {
    /// <summary>The sides of a character that collided during a move.</summary>
    [Flags]
    public enum CollisionFlags {
        None = 0,
        Sides = 1,
        Above = 2,
        Below = 4
    }
}
