using OrvelEngine;

/// <summary>Tells what the sticks below it say, whenever it changes.</summary>
public class StickReader : MonoBehaviour {
    private string last;

    private void LateUpdate() {
        string text = "";
        foreach (Component found in FindComponentsInHierarchy(typeof(TouchJoystick))) {
            var stick = (TouchJoystick)found;
            Vector2 value = stick.stickValue;
            text += stick.name + " " + value.x.ToString("0.00") + " " + value.y.ToString("0.00") + ", " +
                    stick.tapsInWindow + " taps; ";
        }
        if (text != last)
            Debug.Log("# " + (last = text));
    }
}
