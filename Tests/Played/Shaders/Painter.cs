using OrvelEngine;

// Paints with another material than the one that the object has.
public class Painter : ScriptableObject
{
    public Material material;
    public Renderer renderer;

    private Material paint;

    private bool OnApply()
    {
        if (!paint) {
            Debug.Log(material.name + " on " + renderer.name);
            paint = new Material(Shader.Find("Flat")) { color = Color.yellow };
        }
        return paint.SetPass(0);
    }
}
