namespace OrvelEngine {
    public enum LightShadows {
        None,
        Hard,
        Soft
    }
}
