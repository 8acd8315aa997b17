namespace OrvelEngine {
    public class NetworkView : Behaviour {
    }
}
