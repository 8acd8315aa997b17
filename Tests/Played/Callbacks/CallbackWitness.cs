using OrvelEngine;

// Writes down each callback of its first frames, and those of the application's life.
public class CallbackWitness : MonoBehaviour
{
    private int frames;

    private static void Write(string text)
    {
        Debug.Log("# " + text);
    }

    private void Awake() { Write("Awake"); }
    private void Start()
    {
        Write("Start");
        Time.captureFramerate = 25;
    }
    private void FixedUpdate() { if (frames < 4) Write("FixedUpdate " + Time.deltaTime.ToString("0.00")); }
    private void Update() { if (frames < 4) Write("Update " + Time.deltaTime.ToString("0.00")); }
    private void LateUpdate() { if (frames++ < 4) Write("LateUpdate"); }

    private void OnApplicationPause(bool paused) { Write("OnApplicationPause " + paused); }
    private void OnApplicationQuit() { Write("OnApplicationQuit"); }
}
