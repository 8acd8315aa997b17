using OrvelEngine;

// Goes from place to place, a frame at each, and writes down what the cameras tell it.
public class Traveller : MonoBehaviour
{
    private static readonly Vector3[] places = {
        new Vector3(-20, 0, 10),  // before the left camera
        new Vector3(-20, 0, 20),
        new Vector3(20, 0, 10),   // before the right one
        new Vector3(0, 0, 80),    // before both
        new Vector3(0, 0, -10),   // behind them
    };
    private int frame;

    private void Update()
    {
        if (frame == places.Length) return;
        Debug.Log("# place " + frame);
        transform.position = places[frame++];
    }

    private void OnBecameVisible() { Debug.Log("# visible"); }
    private void OnBecameInvisible() { Debug.Log("# invisible"); }
    private void OnWillRenderObject() { Debug.Log("# drawn"); }
}
