namespace OrvelEngine {
    /// <summary>When the speed is measured by which a sound changes its pitch.</summary>
    public enum AudioVelocityUpdateMode {
        Automatic,
        FixedStep,
        Frame
    }
}
