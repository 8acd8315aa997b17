using OrvelEngine;

// Runs to the right and stops after two seconds; the trail behind it then fades.
public class Runner : MonoBehaviour
{
    private void Start()
    {
        var trail = (TrailRenderer)renderer;
        trail.time = 1;
        trail.startWidth = 0.5f;
        trail.endWidth = 0;
        trail.autodestruct = true;
        Debug.Log("# Trail: " + trail.time + " " + trail.startWidth + " " + trail.endWidth + " " + trail.autodestruct);
    }

    private void Update()
    {
        if (Time.time < 2) transform.parent.Translate(Time.deltaTime * 5, 0, 0);
    }
}
