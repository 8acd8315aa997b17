namespace OrvelEngine {
    public class Texture2D : Texture {
    }
}
