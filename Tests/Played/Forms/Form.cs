using OrvelEngine;

// Two controls that take the keyboard focus, and log when they get it. The phone has no Tab key, so presses at the
// bottom of the screen stand in for it: with Shift on the left.
public class Form : MonoBehaviour {
    public int depth;

    private static string lastFocus;

    private void OnGUI() {
        GUI.depth = depth;
        Event evt = Event.current;
        if (evt.type == EventType.MouseDown && evt.mousePosition.y > 400) {
            evt.type = EventType.KeyDown;
            evt.keyCode = KeyCode.Tab;
            evt.modifiers = evt.mousePosition.x < 160 ? Event.Modifiers.Shift : 0;
        }
        Field(name + " top");
        GUIUtility.AllocateControlId(FocusKind.MouseOnly);
        Field(name + " bottom");
        if (name == "First" && GUI.Button(new Rect(0, 100, 100, 40), "Focus"))
            GUI.FocusNamedControl("First top");
        GUI.BeginScrollView(new Rect(0, 200, 100, 100), Vector2.zero, new Rect(0, 0, 500, 500));
        GUI.EndScrollView();
    }

    private static void Field(string name) {
        GUI.NameNextControl(name);
        int id = GUIUtility.AllocateControlId(FocusKind.KeyboardFocusable);
        if (id == GUIUtility.focusedControl && name != lastFocus)
            Debug.Log("# focus on " + (lastFocus = name));
    }
}
