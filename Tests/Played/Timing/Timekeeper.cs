using System.Collections;
using OrvelEngine;

public class Timekeeper : MonoBehaviour
{
    private int fixedSteps;

    private void Awake() { Time.timeScale = 0; }

    private void FixedUpdate() { ++fixedSteps; }

    // Logs the game time and the fixed steps of six frames, which take 0.2 s by the clock.
    private IEnumerator Measure(string what)
    {
        float start = Time.time;
        fixedSteps = 0;
        for (int i = 0; i < 6; ++i) yield return null;
        Debug.Log("# " + what + ": " + (Time.time - start).ToString("F2") + " s, " + fixedSteps + " steps");
    }

    private IEnumerator Start()
    {
        Debug.Log("# scale set by the first Awake: " + Time.timeScale);
        Time.timeScale = 1;
        // Frames then end halfway between two fixed steps, where rounding cannot change the count.
        while (Time.time < 0.045f) yield return null;
        yield return StartCoroutine(Measure("normal"));
        Time.timeScale = 0;
        yield return StartCoroutine(Measure("stopped"));
        Time.timeScale = 2;
        Time.timeScale = 100;
        yield return StartCoroutine(Measure("doubled"));
        Time.timeScale = 1;
        Time.maximumDeltaTime = 0;
        yield return StartCoroutine(Measure("limited"));
        Time.captureFramerate = 10;
        yield return StartCoroutine(Measure("captured"));
        Time.timeScale = -1;
        yield return StartCoroutine(Measure("reversed"));
        Debug.Log("# meanwhile nobody has pressed a key: " + Input.GetAxis("Horizontal"));
        Time.fixedDeltaTime = 0;
        Debug.Log("# shortest step: " + Time.fixedDeltaTime.ToString("F4"));
        Time.timeScale = 0;
    }
}
