namespace OrvelEngine {
    /// <summary>How many bones move a vertex.</summary>
    public enum SkinQuality {
        Auto = 0,
        Bone1 = 1,
        Bone2 = 2,
        Bone4 = 4
    }
}
