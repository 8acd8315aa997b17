using OrvelEngine;

// Walks along x, pushes rigid bodies, and logs what it hits and how high it gets.
public class Walker : MonoBehaviour {
    private CharacterController controller;
    private string lastHit = "";
    private float highest;
    private Rigidbody kicked;

    private void Start() { controller = (CharacterController)collider; }

    private void Update() {
        bool isGrounded = controller.SimpleMove(new Vector3(3, 0, 0));
        if (isGrounded) highest = Mathf.Max(highest, transform.position.y - controller.height / 2);
        if (kicked) {
            Debug.Log("# it rolls at " + kicked.velocity.x.ToString("0.0"));
            Destroy(kicked.gameObject);
            kicked = null;
        }
        if (lastHit != "Wall") return;
        Debug.Log("# got as high as " + highest.ToString("0.0") + ", stands at " +
                  transform.position.x.ToString("0.0") + ", touches " + controller.collisionFlags);
        Application.LoadLevel("Shooting");
        enabled = false;
    }

    private void OnControllerColliderHit(ControllerColliderHit hit) {
        if (hit.moveDirection.y < -0.5f || hit.collider.name == lastHit) return;
        lastHit = hit.collider.name;
        Debug.Log("# meets " + lastHit);
        if (!hit.rigidbody) return;
        kicked = hit.rigidbody;
        hit.push = true;
    }
}
