namespace OrvelEngine {
    /// <summary>The pictures of a lens flare.</summary>
    public class Flare : Object {
    }
}
