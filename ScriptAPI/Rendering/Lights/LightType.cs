namespace OrvelEngine {
    public enum LightType {
        Spot,
        Directional,
        Point
    }
}
