namespace OrvelEngine {
    public class Texture : Object {
    }
}
