using System.Collections;
using OrvelEngine;

// Carries a shield, stands still while a rocket hits it, and then creeps up a kerb.
public class Knight : MonoBehaviour {
    private Vector3 speed;

    private void Update() { ((CharacterController)collider).SimpleMove(speed); }

    private IEnumerator Start() {
        AddBox("Shield", transform, new Vector3(0.3f, 0, 0));
        GameObject rocket = Fire();
        Debug.Log("# fires");
        yield return new WaitForSeconds(0.5f);
        Debug.Log("# the rocket has " + (rocket.transform.position.x > -2 ? "left" : "stayed in") + " the gun");
        Debug.Log("# stands at " + transform.position.x.ToString("0.00"));
        Destroy(rocket);

        // A body without a collider stops touching too.
        GameObject barrel = GameObject.Find("Barrel");
        barrel.rigidbody.WakeUp();
        Destroy(barrel.collider);

        speed = new Vector3(0, 0, 0.5f);
        yield return new WaitForSeconds(1.5f);
        Debug.Log("# has climbed " + (transform.position.y - 1).ToString("0.0"));
        Application.LoadLevel("Asking");
    }

    // The rocket starts behind the gun and has to pass through it.
    private static GameObject Fire() {
        GameObject gun = GameObject.Find("Gun");
        GameObject rocket = AddBox("Rocket", null, gun.transform.position - new Vector3(1, 0, 0));
        GameObject fin = AddBox("Fin", rocket.transform, new Vector3(-0.2f, 0, 0));
        Rigidbody body = (Rigidbody)rocket.AddComponent(typeof(Rigidbody));
        body.useGravity = false;
        body.velocity = new Vector3(12, 0, 0);
        Physics.IgnoreCollision(rocket.collider, gun.collider);
        Physics.IgnoreCollision(fin.collider, gun.collider);
        return rocket;
    }

    private static GameObject AddBox(string name, Transform parent, Vector3 localPosition) {
        var box = new GameObject(name);
        box.transform.parent = parent;
        box.transform.localPosition = localPosition;
        ((BoxCollider)box.AddComponent(typeof(BoxCollider))).size = new Vector3(0.2f, 0.2f, 0.2f);
        return box;
    }
}
