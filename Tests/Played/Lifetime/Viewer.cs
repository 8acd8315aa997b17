using OrvelEngine;

// The first camera to render deactivates all cameras.
public class Viewer : MonoBehaviour
{
    private void OnPostRender()
    {
        Debug.Log("# a camera renders");
        foreach (Camera each in Camera.allCameras) each.gameObject.active = false;
    }
}
