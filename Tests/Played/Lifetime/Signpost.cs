using OrvelEngine;

// Gets its signs so late in a frame that they would be drawn before the next delayed calls.
public class Signpost : MonoBehaviour
{
    private void Start()
    {
        gameObject.AddComponent(typeof(Sign));
        gameObject.AddComponent(typeof(CoveredSign));
    }
}

public class Sign : MonoBehaviour
{
    private string text;

    private void Start() { text = "welcome"; }

    private void OnGUI()
    {
        if (text != "") Debug.Log("# a sign says " + text);
        text = "";
    }
}

public class CoveredSign : MonoBehaviour
{
    private void Start() { enabled = false; }

    private void OnGUI() { Debug.Log("# a covered sign is seen"); }
}
