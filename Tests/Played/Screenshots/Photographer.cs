using OrvelEngine;

// Takes a portrait and a landscape screenshot, and tries to write one outside the documents folder.
public class Photographer : MonoBehaviour
{
    private int frame;

    private void Update()
    {
        switch (++frame)
        {
            case 1: Application.CaptureScreenshot("portrait.png"); break;
            case 2: iPhoneSettings.screenOrientation = iPhoneScreenOrientation.LandscapeLeft; break;
            case 3: Application.CaptureScreenshot("/landscape.png"); break;
            case 4: Application.CaptureScreenshot("../outside.png"); break;
        }
    }
}
