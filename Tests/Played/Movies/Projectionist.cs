using OrvelEngine;

// Shows a movie, and then one that is broken.
public class Projectionist : MonoBehaviour
{
    private int frame;

    private void Update()
    {
        ++frame;
        if (frame == 2) iPhoneUtils.PlayMovie("short.mov", Color.black);
        if (frame == 40) iPhoneUtils.PlayMovie("Extras/broken.mp4", Color.black);
    }

    private void OnApplicationPause(bool paused)
    {
        Debug.Log("# " + (paused ? "paused" : "resumed") + " in frame " + frame);
    }
}
