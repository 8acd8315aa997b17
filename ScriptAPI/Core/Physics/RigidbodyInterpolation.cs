namespace OrvelEngine {
    /// <summary>Where a body is shown between two fixed steps.</summary>
    public enum RigidbodyInterpolation {
        None,
        Interpolate,
        Extrapolate
    }
}
