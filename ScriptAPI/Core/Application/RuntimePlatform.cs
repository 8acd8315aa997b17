namespace OrvelEngine {
    public enum RuntimePlatform {
        IPhonePlayer = 8
    }
}
