using OrvelEngine;

// Runs to the right and stops after two seconds; the trail behind it then fades.
public class Runner : MonoBehaviour
{
    private void Update()
    {
        if (Time.time < 2) transform.parent.Translate(Time.deltaTime * 5, 0, 0);
    }
}
