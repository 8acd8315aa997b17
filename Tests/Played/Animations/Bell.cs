using OrvelEngine;

// Writes down the letters of the events that it hears, and where a frame ends.
public class Bell : MonoBehaviour
{
    public float speed;
    private string heard = "";
    private int frame;

    private void Update()
    {
        // From here on a frame is a step of 0.4 s.
        if (frame++ == 2)
        {
            animation["Ring"].time = 0.05f;
            animation["Ring"].speed = speed;
            heard = "";
        }
    }

    private void OnRing(AnimationEvent ring) { heard += ring.data; }

    private void LateUpdate()
    {
        heard += "|";
        if (frame == 10) Debug.Log("# " + name + ": " + heard);
    }
}
