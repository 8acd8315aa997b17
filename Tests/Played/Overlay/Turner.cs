using OrvelEngine;

// The phone is held upright, and on its side from the 20th frame on.
public class Turner : MonoBehaviour
{
    private int frame;

    private void Update()
    {
        if (++frame == 20)
            iPhoneSettings.screenOrientation = iPhoneScreenOrientation.LandscapeLeft;
    }
}
