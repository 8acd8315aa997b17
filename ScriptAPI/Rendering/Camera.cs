namespace OrvelEngine {
    public class Camera : Behaviour {
    }
}
