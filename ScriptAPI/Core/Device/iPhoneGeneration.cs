namespace OrvelEngine {
    public enum iPhoneGeneration {
        Unknown,
        iPhone,
        iPhone3G,
        iPhone3GS,
        iPodTouch1Gen,
        iPodTouch2Gen,
        iPodTouch3Gen
    }
}
