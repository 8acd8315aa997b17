using OrvelEngine;

// Writes down the letters of the events that it hears, and where a frame ends.
public class Bell : MonoBehaviour
{
    // One for each frame; the last one stays.
    public float[] speeds;
    // As by a slider that rests.
    public bool isHeld;
    // As by the normalised time of an empty clip.
    public bool isLost;
    private string heard = "";
    private int frame;

    private void Update()
    {
        // From here on a frame is a step of 0.4 s at speed 12.
        if (frame == 2) heard = "";
        if (frame == 2 || isHeld) animation["Ring"].time = isLost ? float.NaN : 0.05f;
        if (frame >= 2) animation["Ring"].normalizedSpeed = speeds[Mathf.Min(frame - 2, speeds.Length - 1)];
        frame++;
    }

    private void OnRing(AnimationEvent ring) { heard += ring.data; }

    private void LateUpdate()
    {
        heard += "|";
        if (frame == 10) Debug.Log("# " + name + ": " + heard);
    }
}
