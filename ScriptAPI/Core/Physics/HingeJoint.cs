namespace OrvelEngine {
    public class HingeJoint : Joint {
    }
}
