using System.Collections;
using OrvelEngine;

// The records that physics fills for scripts: a field in the wrong place reads as another field's value.
public class HitChecks : Checks
{
    private readonly ArrayList hits = new ArrayList();

    private static T Make<T>(Vector3 position) where T : Component
    {
        GameObject owner = new GameObject(typeof(T).Name);
        owner.transform.position = position;
        return (T)owner.AddComponent(typeof(T));
    }

    private IEnumerator Start()
    {
        // The floor's top is at y = -100.
        BoxCollider floor = Make<BoxCollider>(new Vector3(0, -101, 0));
        floor.size = new Vector3(100, 2, 100);
        CheckRay();
        CheckCharacter(floor);
        yield return StartCoroutine(CheckWheel(floor));
        Finish();
    }

    private static void CheckRay()
    {
        MeshCollider wall = Make<MeshCollider>(new Vector3(0, -50, 0));
        wall.sharedMesh = new Mesh {
            vertices = new[] { Vector3.zero, Vector3.axisY, Vector3.axisX, -Vector3.axisX },
            uv = new Vector2[4],
            uv2 = new[] { Vector2.zero, new Vector2(0, 2), new Vector2(4, 0), Vector2.zero },
            triangles = new[] { 0, 3, 1, 0, 1, 2 } };
        RaycastHit hit;
        wall.Raycast(new Ray(new Vector3(0.125f, -49.5f, -1), Vector3.axisZ), out hit, 2);
        Expect("triangleIndex", hit.triangleIndex, 1);
        Expect("barycentricCoordinate", hit.barycentricCoordinate, new Vector3(0.375f, 0.5f, 0.125f));
        Expect("textureCoord2", (Vector3)hit.textureCoord2, new Vector3(0.5f, 1, 0));
    }

    private void CheckCharacter(Collider floor)
    {
        transform.position = new Vector3(0, -98, 0);
        var walker = (CharacterController)gameObject.AddComponent(typeof(CharacterController));
        Make<CharacterController>(new Vector3(3, -98, 0));
        Expect("sides touched at another character", walker.Move(Vector3.axisX * 3), CollisionFlags.Sides);
        Expect("messages about another character", hits.Count, 0);

        walker.Move(-Vector3.axisY * 3);
        var hit = (ControllerColliderHit)hits[0];
        Expect("the hit's parties", hit.controller == walker && hit.collider == floor && !hit.push, true);
        Expect("the hit's height", Mathf.Round(hit.point.y), -100f);
        Expect("the hit's normal", hit.normal, Vector3.axisY);
        Expect("moveDirection", hit.moveDirection, -Vector3.axisY);
        Expect("moveLength", hit.moveLength, 3f);
    }

    private void OnControllerColliderHit(ControllerColliderHit hit) { hits.Add(hit); }
    private void OnControllerControllerHit(ControllerControllerHit hit) { hits.Add(hit); }

    private static IEnumerator CheckWheel(Collider floor)
    {
        Rigidbody cart = Make<Rigidbody>(new Vector3(20, -99.4f, 0));
        cart.freezeRotation = true;
        cart.mass = 1000;
        var wheel = (WheelCollider)cart.gameObject.AddComponent(typeof(WheelCollider));
        wheel.radius = wheel.suspensionDistance = 0.5f;
        cart.velocity = Vector3.axisX * 5;
        yield return new WaitForFixedUpdate();
        WheelHit hit;
        Expect("the wheel's ground", wheel.GetGroundHit(out hit) && hit.collider == floor, true);
        Expect("the height of the wheel's contact", hit.point.y, -100f);
        Expect("the ground's normal", hit.normal, Vector3.axisY);
        Expect("forwardDir", hit.forwardDir, Vector3.axisZ);
        Expect("sidewaysDir lies along x", Mathf.Abs(hit.sidewaysDir.x), 1f);
        Expect("forwardSlip", hit.forwardSlip, 0f);
        Expect("the wheel slips sideways", Mathf.Abs(hit.sidewaysSlip) > 0.1f, true);
    }
}
