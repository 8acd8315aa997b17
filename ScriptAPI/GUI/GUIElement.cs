namespace OrvelEngine {
    public class GUIElement : Behaviour {
    }
}
