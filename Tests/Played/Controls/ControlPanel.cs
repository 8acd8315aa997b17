using OrvelEngine;

// One control of each kind, used by recorded touches: first in portrait, then in landscape.
public class ControlPanel : MonoBehaviour
{
    private const int FramesUpright = 100;

    public GUIStyle badge;
    public GUISkin look;
    public Font large;

    private int frame;
    private int heldFrames;
    private bool hasSound;
    private float volume;
    private string player;
    private int page;
    private Vector2 scroll;
    private Rect window;
    private Rect emptyWindow;
    private Vector2 dragged;

    private void Start()
    {
        var text = new ControlContent("ab");
        Tell("styles as wide as " + badge.CalcSize(text).x + " and " + look.GetStyle("Stamp").CalcSize(text).x);
        string missing = "";
        foreach (char letter in "ŁřőșΩώЖщї€→½♥★✓")
            if (GUIStyle.none.CalcSize(new ControlContent(letter.ToString())).x == 0) missing += letter;
        Tell("letters that the font lacks: " + missing);
        var title = (GUIText)gameObject.AddComponent(typeof(GUIText));
        title.material.color = Color.red;
        title.font = large;
        Tell("a red text has the letters of its new font: " +
             (title.material.color.Equals(Color.red) && title.material.mainTexture == large.material.mainTexture));
        Reset();
    }

    private void Reset()
    {
        window = new Rect(165, 160, 145, 100);
        hasSound = false;
        volume = 2;
        player = "Ann";
        page = 0;
        scroll = Vector2.zero;
    }

    private void Update()
    {
        if (frame == 1) Tell("an empty window as high as " + emptyWindow.height);
        if (++frame != FramesUpright) return;
        Tell("dragged by " + dragged.x + ", " + dragged.y);
        iPhoneSettings.screenOrientation = iPhoneScreenOrientation.LandscapeLeft;
        Reset();
    }

    private void OnGUI()
    {
        if (frame == 1) MeasureFonts();
        if (Event.current.type == EventType.MouseDrag) dragged += Event.current.delta;
        if (GUI.Button(new Rect(10, 10, 100, 34), "Press")) Tell("pressed");
        if (GUI.RepeatButton(new Rect(115, 10, 100, 34), "Hold")) ++heldFrames;
        else if (Event.current.type == EventType.Repaint && heldFrames > 0)
        {
            Tell("held for " + heldFrames);
            heldFrames = 0;
        }

        hasSound = GUI.Toggle(new Rect(225, 16, 90, 22), hasSound, "Sound");
        TellOfChange("sound " + hasSound);
        volume = GUI.HorizontalSlider(new Rect(10, 55, 212, 20), volume, 0, 10);
        TellOfChange("volume " + Mathf.Round(volume));
        player = GUI.TextField(new Rect(10, 85, 200, 28), player, 8);
        TellOfChange("player " + player);
        page = GUI.Toolbar(new Rect(10, 120, 300, 30), page, new[] { "One", "Two", "Three" });
        TellOfChange("page " + page);

        scroll = GUI.BeginScrollView(new Rect(10, 160, 145, 150), scroll, new Rect(0, 0, 120, 400));
        for (int i = 0; i < 10; ++i)
            if (GUI.Button(new Rect(0, i * 40, 120, 34), "Level " + i)) Tell("level " + i);
        GUI.EndScrollView();

        window = AutoLayoutGUI.Window(1, window, FillWindow, "Window");
        if (frame == 1) emptyWindow = AutoLayoutGUI.Window(2, emptyWindow, id => {}, "Empty");
    }

    private void MeasureFonts()
    {
        var text = new ControlContent("Score");
        float small = GUI.skin.label.CalcSize(text).y;
        GUI.skin.font = large;
        float high = GUI.skin.label.CalcSize(text).y;
        AutoLayoutGUI.Label(text);
        float laidOut = LayoutEngine.PreviousRect().height;
        GUI.skin.font = null;
        if (Event.current.type != EventType.Repaint) return;
        Tell("the skin's font counts at once: " + (high > small && GUI.skin.label.CalcSize(text).y == small));
        Tell("a laid out text is as high as its font: " + (laidOut == high));
    }

    private void FillWindow(int id)
    {
        AutoLayoutGUI.Label("A text that takes more than one line.");
        AutoLayoutGUI.BeginHorizontal();
        if (AutoLayoutGUI.Button("Yes")) Tell("yes at " + window.x + ", " + window.y);
        if (AutoLayoutGUI.Button("No")) Close();
        AutoLayoutGUI.EndHorizontal();
        GUI.DragWindow();
    }

    private void Close()
    {
        enabled = false;
        // A keyboard of the script's own, which no text field has opened.
        if (hasSound) new iPhoneKeyboard("", iPhoneKeyboardType.Default, true, false, false, false, "");
        Invoke("TellOfKeyboard", 0.2f);
    }

    private void TellOfKeyboard() { Tell("closed with the keyboard " + (iPhoneKeyboard.visible ? "left" : "gone")); }

    private static void Tell(string what)
    {
        Debug.Log("# " + what);
    }

    private static void TellOfChange(string what)
    {
        if (GUI.changed) Tell(what);
        GUI.changed = false;
    }
}
