namespace OrvelEngine {
    /// <summary>How a particle is turned and stretched.</summary>
    public enum ParticleRenderMode {
        Billboard,
        StretchForward,
        SortedBillboard,
        Stretch,
        HorizontalBillboard,
        VerticalBillboard
    }
}
