using System.Collections;
using OrvelEngine;

/// <summary>Sits on a camera's boom, changes the scene and tells where the cameras' scripts bring things.</summary>
public class Surveyor : MonoBehaviour {
    private CameraBoom boom;
    private GameObject wall;

    private IEnumerator Start() {
        boom = (CameraBoom)GetComponent(typeof(CameraBoom));
        wall = GameObject.Find("Wall");
        yield return null;
        yield return null;
        Tell("a wall pulls the camera in");

        wall.layer = 8;
        yield return null;
        yield return null;
        Tell("it looks through the character's layer and goes back");
        yield return new WaitForSeconds(4);
        Tell("until it is there");

        wall.layer = 0;
        wall.transform.position = new Vector3(0, 0, -14.5f);
        boom.dollySmoothTime = 0.01f;
        boom.dolly = -5;
        yield return null;
        yield return null;
        Tell("it goes back as far as another wall");

        boom.dolly = 8;
        yield return null;
        yield return null;
        Tell("wanted 8, gets " + boom.dolly);

        // As if the boom's parent had drifted back by 4, with a wall between it and the target.
        Transform target = new GameObject("Target").transform;
        target.position = new Vector3(0, 0, 4);
        boom.lookTarget = target;
        wall.transform.position = Vector3.zero;
        yield return null;
        yield return null;
        Tell("it gets past a wall after a drift");

        Transform dial = GameObject.Find("Dial").transform, shade = GameObject.Find("Shade").transform;
        Transform hatch = GameObject.Find("Hatch").transform, vane = GameObject.Find("Vane").transform;
        dial.position = new Vector3(1, 2, 3);
        foreach (float yaw in new[] { 45f, -50f, 20f }) {
            dial.localEulerDegrees = new Vector3(10, yaw, 0);
            hatch.localEulerDegrees = new Vector3(yaw, 90, 0);
            vane.localEulerDegrees = new Vector3(0, 3 * yaw, 0);
            yield return null;
            yield return null;
            Debug.Log("# turned to " + yaw + ": " + Round(dial.localEulerDegrees) + ", followed at " +
                      Round(shade.position) + " " + Round(shade.eulerDegrees));
            Debug.Log("# others: " + Round(hatch.localEulerDegrees) + ", " + Round(vane.localEulerDegrees));
        }
        Application.LoadLevel("Taps");
    }

    private void Tell(string what) { Debug.Log("# " + what + ": " + transform.localPosition.z.ToString("0.0")); }

    private static string Round(Vector3 v) => v.x.ToString("0") + " " + v.y.ToString("0") + " " + v.z.ToString("0");
}
