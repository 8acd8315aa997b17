namespace OrvelEngine {
    public class Collider : Component {
    }
}
