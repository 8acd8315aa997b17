namespace OrvelEngine {
    public enum QualityLevel {
        Fastest,
        Fast,
        Simple,
        Good,
        Beautiful,
        Fantastic
    }
}
