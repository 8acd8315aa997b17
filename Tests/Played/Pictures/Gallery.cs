using OrvelEngine;

// Shows the levels one after the other, for 20 frames each. The phone is held in all four ways while "Cameras" is
// seen, and in landscape after that.
public class Gallery : MonoBehaviour
{
    private int frame;

    private void Awake()
    {
        DontDestroyOnLoad(this);
    }

    private void Update()
    {
        if (Application.loadedLevelName == "Cameras")
        {
            iPhoneSettings.screenOrientation = (iPhoneScreenOrientation)(frame % 20 / 5 + 1);
            TellWhatIsTouched();
        }
        if (++frame % 20 == 0 && Application.loadedLevel + 1 < Application.levelCount)
            Application.LoadLevel(Application.loadedLevel + 1);
    }

    private void TellWhatIsTouched()
    {
        foreach (iPhoneTouch touch in iPhoneInput.touches)
        {
            if (touch.phase != iPhoneTouchPhase.Began) continue;
            Ray ray = GameObject.Find("Red").camera.ScreenPointToRay(touch.position);
            bool isBox = GameObject.Find("Box").renderer.bounds.IntersectRay(ray);
            Debug.Log("# " + iPhoneSettings.screenOrientation + (isBox ? ": the box" : ": nothing"));
        }
    }
}
