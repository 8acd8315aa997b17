using System.Collections;
using OrvelEngine;

// The machines run side by side, so each logs under its own name.
public class Machine : MonoBehaviour {
    protected void Report(string format, params object[] values) {
        Debug.Log("# " + name + ": " + string.Format(format, values));
    }

    protected Coroutine Simulate(float seconds) => StartCoroutine(WaitForSteps(seconds));

    private static IEnumerator WaitForSteps(float seconds) {
        for (int step = Mathf.RoundAsInt(seconds / Time.fixedDeltaTime); step > 0; --step)
            yield return new WaitForFixedUpdate();
    }

    protected static float GetAngle(Quaternion a, Quaternion b) {
        return 2 * Mathf.Acos(Mathf.Min(1, Mathf.Abs(Quaternion.Dot(a, b)))) * 180 / (float)System.Math.PI;
    }
}
