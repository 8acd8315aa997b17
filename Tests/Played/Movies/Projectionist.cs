using OrvelEngine;

// Plays a valid movie, which a touch cancels, and then a corrupt one. A tilt asks for the first one again.
public class Projectionist : MonoBehaviour
{
    private int frame;

    private void Update()
    {
        ++frame;
        if (Input.GetMouseButtonDown(0)) Debug.Log("The game is tapped");
        if (frame == 2 || iPhoneInput.accelerationEventCount > 0)
            iPhoneUtils.PlayMovie("short.mov", Color.black, iPhoneMovieControlMode.CancelOnTouch);
        if (frame == 40) iPhoneUtils.PlayMovie("Extras/broken.mp4", Color.black);
    }

    private void OnApplicationPause(bool paused)
    {
        Debug.Log("# " + (paused ? "paused" : "resumed") + " in frame " + frame);
    }
}
