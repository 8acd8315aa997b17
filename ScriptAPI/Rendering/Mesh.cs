namespace OrvelEngine {
    public class Mesh : Object {
    }
}
