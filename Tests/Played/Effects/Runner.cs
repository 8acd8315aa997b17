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

        // It jumps while it is hidden.
        renderer.enabled = Time.frameCount < 10 || Time.frameCount > 12;
        if (Time.frameCount == 11) transform.Translate(0, 4, 0);
        if (Time.frameCount == 12) transform.Translate(0, -4, 0);
        if (Time.frameCount == 15)
            Debug.Log("# Trail: jumped " + (renderer.bounds.max.y - transform.position.y > 1));
    }
}
