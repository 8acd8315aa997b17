using OrvelEngine;

// Turns the screen from portrait to landscape in the 20th frame.
public class Turner : MonoBehaviour
{
    private int frame;

    private void Update()
    {
        if (++frame == 20)
            iPhoneSettings.screenOrientation = iPhoneScreenOrientation.LandscapeLeft;
    }
}
