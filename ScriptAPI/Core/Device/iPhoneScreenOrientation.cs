namespace OrvelEngine {
    /// <summary>How the picture is turned on the device.</summary>
    public enum iPhoneScreenOrientation {
        Portrait = 1,
        PortraitUpsideDown,
        LandscapeLeft,
        LandscapeRight
    }
}
