using OrvelEngine;

// A button that logs the order in which GUI events reach it and its siblings.
public class Panel : MonoBehaviour
{
    public int depth;
    public Rect place;

    private int paintCount;

    private void OnGUI()
    {
        GUI.depth = depth;
        Event evt = Event.current;
        if (evt.type == EventType.MouseDown)
            Debug.Log("# " + name + " hears of a press at " + evt.mousePosition);
        if (evt.type == EventType.Repaint && ++paintCount == 3)
            Debug.Log("# " + name + " is painted");
        if (GUI.Button(place, name))
            Debug.Log("# " + name + " is clicked");
    }
}
