using System.Collections;
using OrvelEngine;

// After a third finger has touched the screen, asks for a text with each of three keyboards.
public class Typist : MonoBehaviour
{
    private IEnumerator Start()
    {
        while (iPhoneInput.touchCount < 3) yield return null;
        foreach (var type in new[] { iPhoneKeyboardType.NumberPad, iPhoneKeyboardType.PhonePad, iPhoneKeyboardType.URL })
        {
            iPhoneKeyboard keyboard = iPhoneKeyboard.Open("", type);
            if (type == iPhoneKeyboardType.URL) Invoke("Rotate", 0.05f);
            yield return keyboard;
            Debug.Log("# keyboard: " + keyboard.text + " " + keyboard.done);
        }
    }

    private void Rotate() { iPhoneSettings.screenOrientation = iPhoneScreenOrientation.LandscapeLeft; }
}
