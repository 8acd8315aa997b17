namespace OrvelEngine {
    public class MovieTexture : Texture {
    }
}
