namespace OrvelEngine {
    public class Animation : Behaviour {
    }
}
