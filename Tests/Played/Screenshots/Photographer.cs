using OrvelEngine;

// Takes a picture upright and one in landscape, and tries to leave the documents folder.
public class Photographer : MonoBehaviour
{
    private int frame;

    private void Update()
    {
        switch (++frame)
        {
            case 1: Application.CaptureScreenshot("portrait.png"); break;
            case 2: iPhoneSettings.screenOrientation = iPhoneScreenOrientation.LandscapeLeft; break;
            case 3: Application.CaptureScreenshot("landscape.png"); break;
            case 4: Application.CaptureScreenshot("../outside.png"); break;
        }
    }
}
