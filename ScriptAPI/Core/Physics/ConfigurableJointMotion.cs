namespace OrvelEngine {
    public enum ConfigurableJointMotion {
        Locked,
        Limited,
        Free
    }
}
