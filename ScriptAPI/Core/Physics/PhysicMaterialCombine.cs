namespace OrvelEngine {
    /// <summary>What two surfaces make of their two values.</summary>
    public enum PhysicMaterialCombine {
        Average,
        Minimum,
        Multiply,
        Maximum
    }
}
