namespace OrvelEngine {
    /// <summary>When velocity is measured for the Doppler effect.</summary>
    public enum AudioVelocityUpdateMode {
        Automatic,
        FixedStep,
        Frame
    }
}
