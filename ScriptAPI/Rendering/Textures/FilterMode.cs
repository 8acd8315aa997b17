namespace OrvelEngine {
    public enum FilterMode {
        Point,
        Bilinear,
        Trilinear
    }
}
