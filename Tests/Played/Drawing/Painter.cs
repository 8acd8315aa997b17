using OrvelEngine;

// Writes down when a camera lets its scripts draw, and stops drawing in its second frame.
public class Painter : MonoBehaviour
{
    private int frame;

    private void Update() { Debug.Log("# frame " + ++frame); }
    private void OnPreCull() { Debug.Log("# OnPreCull"); }
    private void OnPreRender() { Debug.Log("# OnPreRender"); }
    private void OnRenderObject(int queue)
    {
        Debug.Log("# OnRenderObject");
        if (frame == 2) enabled = false;
    }
    private void OnPostRender() { Debug.Log("# OnPostRender"); }
}
