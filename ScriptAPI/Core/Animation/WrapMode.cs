namespace OrvelEngine {
    /// <summary>How time goes on beyond an animation's end, or beyond a curve's first and last key.</summary>
    public enum WrapMode {
        /// <summary>Animations: as the clip says. Curves: the end's value holds.</summary>
        Default = 0,
        /// <summary>Animations stop at the end. Curves: the end's value holds.</summary>
        Once = 1,
        Loop = 2,
        PingPong = 4,
        /// <summary>Animations keep playing the end's pose.</summary>
        ClampForever = 8
    }
}
