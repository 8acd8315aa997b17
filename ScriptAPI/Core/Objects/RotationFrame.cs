namespace OrvelEngine {
    /// <summary>The space in which a transform is translated or rotated.</summary>
    public enum RotationFrame {
        World,
        Self
    }
}
