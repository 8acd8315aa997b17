using OrvelEngine;

// Sets up a line and a text mesh through their script calls.
public class Scribe : MonoBehaviour
{
    public Font large;

    private void Start()
    {
        var line = (LineRenderer)renderer;
        line.useWorldSpace = false;
        line.SetVertexCount(3);
        for (int i = 0; i <= 3; ++i) line.SetPosition(i, new Vector3(i, 0, 0));
        line.SetVertexCount(1 << 30);
        line.SetWidth(0.5f, 0.5f);
        line.SetColors(Color.blue, Color.blue);
        Debug.Log("# Line: " + line.bounds);

        var sign = new GameObject("Sign");
        sign.AddComponent("MeshRenderer");
        var text = (TextMesh)sign.AddComponent(typeof(TextMesh));
        text.text = "x";
        float letterWidth = sign.renderer.bounds.size.x;
        foreach (int length in new[] { 10, 20000 }) {
            text.text = new string('x', length);
            float shown = sign.renderer.bounds.size.x / letterWidth;
            Debug.Log("# Text: " + text.text.Length + " letters, about " + shown.ToString("G3") + " shown");
        }
        Debug.Log("# Text: has a font: " + (text.font != null));
        text.text = "x";
        text.font = large;
        Debug.Log("# Text: grows with its font: " + (sign.renderer.bounds.size.x > 2 * letterWidth));
        Destroy(sign);
    }
}
