namespace OrvelEngine {
    /// <summary>Whether a vector is a force, an impulse, a change of velocity or an acceleration.</summary>
    public enum ForceMode {
        Force = 0,
        Impulse = 1,
        VelocityChange = 2,
        Acceleration = 5
    }
}
