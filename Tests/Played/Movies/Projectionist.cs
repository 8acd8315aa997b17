using OrvelEngine;

// Plays a valid movie and then a corrupt one.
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
