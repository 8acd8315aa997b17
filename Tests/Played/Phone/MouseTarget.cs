using OrvelEngine;

public class MouseTarget : MonoBehaviour
{
    public bool pops;

    private void Log(string message) { Debug.Log("# mouse: " + name + " " + message); }
    private void OnMouseEnter() { Log("Enter"); }
    private void OnMouseOver() { Log("Over"); }
    private void OnMouseExit() { Log("Exit"); }
    private void OnMouseDrag() { Log("Drag"); }
    private void OnMouseUp() { Log("Up"); }

    private void OnMouseDown()
    {
        Log("Down");
        if (pops) DestroyImmediate(gameObject);
    }
}
