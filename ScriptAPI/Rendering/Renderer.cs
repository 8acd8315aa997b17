namespace OrvelEngine {
    public class Renderer : Component {
    }
}
