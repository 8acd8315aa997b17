namespace OrvelEngine {
    public class Rigidbody : Component {
    }
}
