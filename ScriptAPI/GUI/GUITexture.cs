namespace OrvelEngine {
    public class GUITexture : GUIElement {
    }
}
