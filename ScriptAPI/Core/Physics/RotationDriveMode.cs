namespace OrvelEngine {
    /// <summary>Which drives turn a joint: one about x and one about the others, or one for all.</summary>
    public enum RotationDriveMode {
        XAndYZ,
        Slerp
    }
}
