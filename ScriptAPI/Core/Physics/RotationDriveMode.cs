namespace OrvelEngine {
    /// <summary>Whether separate twist and swing drives rotate a joint, or the slerp drive.</summary>
    public enum RotationDriveMode {
        XAndYZ,
        Slerp
    }
}
