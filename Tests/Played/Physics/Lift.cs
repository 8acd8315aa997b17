using OrvelEngine;

// Moves its transform in each frame, and watches where its load is drawn.
public class Lift : MonoBehaviour {
    private Transform load;
    private int frames;
    private float height, largestShift;

    private void Start() { load = GameObject.Find("Load").transform; }

    private void Update() {
        if (++frames > 30) transform.position += Vector3.axisY * (frames < 60 ? 3 : -3) * Time.deltaTime;
    }

    private void LateUpdate() {
        float now = load.position.y - transform.position.y;
        if (frames <= 30) height = now;
        largestShift = Mathf.Max(largestShift, Mathf.Abs(now - height));
        if (frames == 90) Debug.Log("# the load shifts by " + largestShift.ToString("0.00") + " on the lift");
    }
}
