using OrvelEngine;

// Logs each frame's touches and the emulated mouse buttons.
public class TouchWitness : MonoBehaviour
{
    private bool hadTouches;

    private void Update()
    {
        string line = "";
        for (int i = 0; i < iPhoneInput.touchCount; ++i)
        {
            iPhoneTouch touch = iPhoneInput.GetTouch(i);
            line += touch.fingerId + " " + touch.phase + " " + touch.position.x + "," + touch.position.y + "; ";
        }
        for (int button = 0; button < 2; ++button)
            if (Input.GetMouseButton(button)) line += "button " + button + "; ";
        if (line != "" || hadTouches) Debug.Log("# " + line);
        hadTouches = line != "";
    }
}
