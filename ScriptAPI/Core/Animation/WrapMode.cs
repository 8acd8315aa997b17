namespace OrvelEngine {
    /// <summary>
    /// How time continues beyond an animation's end, or beyond a curve's first and last key.
    /// </summary>
    public enum WrapMode {
        /// <summary>Animations follow the clip's curves. Curves hold their end value.</summary>
        Default = 0,
        /// <summary>Animations stop at the end. Curves hold their end value.</summary>
        Once = 1,
        Loop = 2,
        PingPong = 4,
        /// <summary>Animations keep playing and hold their last pose.</summary>
        ClampForever = 8
    }
}
