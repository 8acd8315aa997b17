using OrvelEngine;

// Becomes a projector when the level begins.
public class Lantern : MonoBehaviour
{
    public Material slide;

    private void Start()
    {
        var projector = (Projector)gameObject.AddComponent(typeof(Projector));
        projector.fieldOfView = 50;
        projector.farClipPlane = 10;
        projector.ignoreLayers = 1 << LayerMask.NameToLayer("Secret");
        projector.material = slide;
    }
}
