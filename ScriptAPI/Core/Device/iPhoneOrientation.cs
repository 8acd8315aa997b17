namespace OrvelEngine {
    /// <summary>How the device is held.</summary>
    public enum iPhoneOrientation {
        Unknown,
        Portrait,
        PortraitUpsideDown,
        LandscapeLeft,
        LandscapeRight,
        FaceUp,
        FaceDown
    }
}
