using OrvelEngine;

// Hangs until it becomes too heavy.
public class Lamp : MonoBehaviour {
    private int frames;
    private GameObject load;

    // Like a machine out of a pool, whose parts are switched on one after the other.
    private void Start() {
        GameObject crane = GameObject.Find("Crane");
        load = GameObject.Find("Load");
        crane.active = load.active = false;
        crane.active = true;
        load.active = true;
    }

    private void Update() {
        ++frames;
        if (frames == 200) {
            HingeJoint hinge = GameObject.Find("Flap").hingeJoint;
            Debug.Log("# the flap stops at " + hinge.angle.ToString("0"));
            Debug.Log("# the weight hangs " +
                      (3 - GameObject.Find("Weight").transform.position.y).ToString("0.0") + " down");
            Debug.Log("# the lamp hangs at " + transform.position.y.ToString("0.0"));
            Debug.Log("# the crane holds its load at " + load.transform.position.y.ToString("0.0"));
            rigidbody.mass = 5;
        }
        if (frames < 220) return;
        Debug.Log("# the joint is " + (GetComponent(typeof(FixedJoint)) ? "there" : "gone") +
                  ", the lamp " + (transform.position.y < 3.9f ? "falls" : "hangs"));
        enabled = false;
    }

    private void OnJointBreak(float impulse) { Debug.Log("# breaks"); }
}
