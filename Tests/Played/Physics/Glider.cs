using OrvelEngine;

// Glides at 3 metres a second: seen in frames of 1/30 s, while physics takes steps of 1/50 s.
public class Glider : MonoBehaviour {
    private int frames;
    private float lastX;

    private void Start() { rigidbody.velocity = new Vector3(3, 0, 0); }

    private void Update() {
        float moved = transform.position.x - lastX;
        lastX = transform.position.x;
        ++frames;
        if (frames > 5 && frames < 9) Debug.Log("# glides by " + moved.ToString("0.000"));
        if (frames == 10) Sleep();
        if (frames < 180) return;
        Debug.Log("# pushed to " + Place("Pushed") + ", the bystander stays at " + Place("Bystander"));
        Application.LoadLevel("Hanging");
        enabled = false;
    }

    private static string Place(string name) {
        return GameObject.Find(name).transform.position.x.ToString("0.0");
    }

    // A body keeps its position and velocity while inactive.
    private void Sleep() {
        float speed = rigidbody.velocity.x;
        gameObject.active = false;
        gameObject.active = true;
        Debug.Log("# still glides at " + (rigidbody.velocity.x / speed * 3).ToString("0.0"));
    }
}
