namespace OrvelEngine {
    /// <summary>How a particle's quad is oriented and stretched.</summary>
    public enum ParticleRenderMode {
        Billboard,
        StretchForward,
        SortedBillboard,
        Stretch,
        HorizontalBillboard,
        VerticalBillboard
    }
}
