using OrvelEngine;

// Drives slowly into its neighbour and takes it along.
public class Pusher : MonoBehaviour {
    private void FixedUpdate() {
        if (rigidbody.position.x < 1) rigidbody.MovePosition(rigidbody.position + Vector3.axisX * 0.02f);
    }
}
