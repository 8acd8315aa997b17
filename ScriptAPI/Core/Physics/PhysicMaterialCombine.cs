namespace OrvelEngine {
    /// <summary>
    /// How the values of two touching surfaces are combined. Of two different ways the later one in this list applies.
    /// </summary>
    public enum PhysicMaterialCombine {
        Average,
        Minimum,
        Multiply,
        Maximum
    }
}
