using OrvelEngine;

// Comes to rest, is thrown up once, and goes on to the next level when it rests again.
public class Crate : MonoBehaviour {
    private bool wasThrown;

    private void Update() {
        if (!rigidbody.IsSleeping()) return;
        Debug.Log("# rests at " + transform.position.y.ToString("0.0"));
        if (wasThrown) {
            Application.LoadLevel("Walking");
            enabled = false;
            return;
        }
        wasThrown = true;
        rigidbody.AddForce(0, 4, 0, ForceMode.VelocityChange);
    }
}
