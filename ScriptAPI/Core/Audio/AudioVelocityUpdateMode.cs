namespace OrvelEngine {
    /// <summary>
    /// When velocity is measured for the Doppler effect. That must be when the object moves: a camera that follows a
    /// car in LateUpdate needs Frame, and one that does so in FixedUpdate needs FixedStep.
    /// </summary>
    public enum AudioVelocityUpdateMode {
        /// <summary>FixedStep below a Rigidbody, else Frame.</summary>
        Automatic,
        FixedStep,
        Frame
    }
}
