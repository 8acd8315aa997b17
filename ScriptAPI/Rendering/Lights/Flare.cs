namespace OrvelEngine {
    /// <summary>The asset that holds the images of a lens flare.</summary>
    public class Flare : Object {
    }
}
