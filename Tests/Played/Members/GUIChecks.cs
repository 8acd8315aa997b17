using OrvelEngine;

// The clip stack, layout and text measurement, as a script's own controls use them.
public class GUIChecks : Checks
{
    private bool isFinished;

    private void OnGUI()
    {
        AutoLayoutGUI.BeginArea(new Rect(10, 20, 200, 300));
        Rect wide = LayoutEngine.ReserveAspectRect(2, AutoLayoutGUI.HintFixedWidth(100));
        AutoLayoutGUI.EndArea();
        if (Event.current.type != EventType.Repaint || isFinished) return;
        isFinished = true;
        Expect("ReserveAspectRect", wide, new Rect(0, 0, 100, 50));
        CheckClipping();
        CheckText();
        Finish();
    }

    private static void CheckClipping()
    {
        GUIClip.Push(new Rect(10, 20, 100, 50), new Vector2(-3, -4));
        Expect("Unclip", GUIClip.Unclip(new Rect(0, 0, 5, 6)), new Rect(7, 16, 5, 6));
        Expect("Clip", GUIClip.Clip(new Vector2(10, 20)), new Vector2(3, 4));
        Expect("visibleRect", GUIClip.visibleRect, new Rect(3, 4, 100, 50));
        GUIClip.Pop(Event.current, Event.current.type);
    }

    private static void CheckText()
    {
        GUIStyle style = GUI.skin.textArea;
        var content = new ControlContent("one\ntwo");
        var place = new Rect(30, 40, 200, 100);
        Vector2 start = style.GetCursorPixelPosition(place, content, 0), end = style.GetCursorPixelPosition(place, content, 6);
        Expect("the second line's offset", Mathf.Round(end.y - start.y), style.lineHeight);
        Expect("GetCursorStringIndex", style.GetCursorStringIndex(place, content, end + Vector2.axisY), 6);
        Expect("HasCharacter", GUI.skin.font.HasCharacter('a') + " " + GUI.skin.font.HasCharacter('\x01'), "True False");
    }
}
