namespace OrvelEngine {
    /// <summary>Holds two bodies together as if they were one.</summary>
    public class FixedJoint : Joint {
    }
}
