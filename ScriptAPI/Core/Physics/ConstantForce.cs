namespace OrvelEngine {
    public class ConstantForce : Behaviour {
    }
}
