using OrvelEngine;

// A script without automatic layout sees each event before all others do.
public class ButtonsWithoutLayout : MonoBehaviour {
    private bool hasVanished;

    private void Awake() { useGUILayout = false; }

    private void OnGUI() {
        if (GUI.Button(new Rect(0, 0, 100, 40), "Click"))
            Debug.Log("# clicked in " + GUI.skin.name);
        if (GUI.Button(new Rect(0, 50, 100, 40), "Destroy the skin")) {
            foreach (Object skin in FindObjectsOfTypeAll(typeof(ScriptableObject)))
                Destroy(skin);
            foreach (Object script in FindObjectsOfTypeAll(typeof(TextAsset)))
                if (script.name == "GUISkin")
                    Destroy(script);
        }
        if (GUI.Button(new Rect(110, 50, 100, 40), "Destroy the fonts")) {
            foreach (Object font in FindObjectsOfTypeAll(typeof(Font)))
                Destroy(font);
        }
        if (Event.current.type == EventType.MouseDrag && GUIUtility.capturedControl != 0)
            Debug.Log("# a button that has vanished is dragged");
        // This one never sees its release.
        if (!hasVanished)
            hasVanished = GUI.RepeatButton(new Rect(110, 0, 100, 40), "Vanish");
    }
}
