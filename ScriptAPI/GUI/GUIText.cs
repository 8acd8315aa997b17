namespace OrvelEngine {
    public class GUIText : GUIElement {
    }
}
