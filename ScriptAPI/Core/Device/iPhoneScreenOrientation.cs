namespace OrvelEngine {
    /// <summary>The orientation of the screen's contents.</summary>
    public enum iPhoneScreenOrientation {
        Portrait = 1,
        PortraitUpsideDown,
        LandscapeLeft,
        LandscapeRight
    }
}
