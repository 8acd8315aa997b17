namespace OrvelEngine {
    /// <summary>The axes along or about which a transform is moved or turned.</summary>
    public enum RotationFrame {
        World,
        Self
    }
}
