namespace OrvelEngine {
    public class Joint : Component {
    }
}
