using OrvelEngine;

// Runs every kind of physics query against objects lined up along z.
public class Asker : MonoBehaviour {
    private const int kWater = 1 << 4;

    private static string Describe(RaycastHit hit) =>
        hit.collider.name + " " + hit.distance.ToString("0.00") + " " + hit.normal.ToString();

    private static string List(Collider[] colliders) {
        string names = "";
        foreach (Collider found in colliders) names += " " + found.name;
        return names;
    }

    private static void Say(string question, object answer) => Debug.Log("# " + question + ": " + answer);

    private void Start() {
        Vector3 forward = Vector3.axisZ;
        RaycastHit hit;
        Physics.Raycast(Vector3.zero, forward, out hit);
        Say("nearest", Describe(hit));
        Physics.Raycast(Vector3.zero, forward, out hit, float.PositiveInfinity, kWater);
        Say("in the water", Describe(hit));
        Say("within 2", Physics.Raycast(Vector3.zero, forward, 2));
        Say("nowhere", Physics.Raycast(Vector3.zero, Vector3.zero) + " " +
            Physics.RaycastAll(Vector3.zero, Vector3.zero).Length);
        Say("all", Physics.RaycastAll(Vector3.zero, forward).Length);
        Say("all and hidden", Physics.RaycastAll(Vector3.zero, forward, float.PositiveInfinity, -1).Length);

        Collider plane = GameObject.Find("Far").collider;
        Say("the plane", plane.Raycast(new Ray(new Vector3(0.5f, 0.25f, 0), forward), out hit, 100));
        Say("its picture", hit.textureCoord.x.ToString("0.00") + " " + hit.textureCoord.y.ToString("0.00") +
            " " + hit.distance.ToString("0.00"));
        Say("its back", plane.Raycast(new Ray(new Vector3(0, 0, 20), -forward), out hit, 100) + " " +
            (hit.collider == null));

        Say("around the middle", List(Physics.OverlapSphere(new Vector3(0, 0, 4.5f), 1.05f)));
        Say("beside it", Physics.CheckSphere(new Vector3(0, 2, 4.5f), 1));
        Say("across", Physics.CheckCapsule(new Vector3(-5, 0.9f, 6), new Vector3(5, 0.9f, 6), 0.2f));
        Say("width", GameObject.Find("Hidden").collider.bounds.size.x.ToString("0.00"));
        Application.LoadLevel("Moving");
    }
}
