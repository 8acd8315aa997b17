using System;
using System.Collections.Generic;
using System.Reflection;
using OrvelEngine;

/// <summary>
/// Runs GUI code the way the engine does, with one script: a layout event precedes every event, and windows
/// get it first.
/// </summary>
static class GUIStage {
    public const int Script = 7;

    /// <summary>
    /// What the last repaint drew: "text (x, y, width, height)", followed by the control's state.
    /// </summary>
    public static readonly List<string> Drawn = new List<string>();
    /// <summary>The messages logged since the last event.</summary>
    public static readonly List<string> Messages = new List<string>();
    public static Vector2 Mouse;
    public static bool IsTouched;

    static GUIStage() {
        var skins = (GUISkin[])typeof(GUIUtility)
                        .GetField("builtinSkins", BindingFlags.NonPublic | BindingFlags.Static)
                        .GetValue(null);
        skins[0] = new GUISkin();
    }

    /// <summary>Returns Used if the event was used, else its type.</summary>
    public static EventType Send(Event evt, Action gui) {
        Drawn.Clear();
        Messages.Clear();
        evt.mousePosition = Mouse;
        EventType type = evt.type;
        bool isUsed = Run(new Event { type = EventType.Layout, mousePosition = Mouse }, gui, true);
        Check.False(isUsed, "the layout event used");
        return Run(evt, gui, type == EventType.Repaint) ? EventType.Used : type;
    }

    private static bool Run(Event evt, Action gui, bool runsWindows) {
        var forWindows = new Event { type = evt.type, mousePosition = Mouse, keyCode = evt.keyCode,
                                     modifiers = evt.modifiers, character = evt.character };
        GUI.BeginWindows(forWindows, 0, 0);
        if (forWindows.rawType == EventType.Used)
            return true;
        GUIUtility.BeginGUI(evt, 0, Script, true);
        try {
            gui();
        } catch (Exception e) {
            if (!GUIUtility.EndGUIFromException(e))
                throw;
            return evt.rawType == EventType.Used;
        }
        GUIUtility.EndGUI(true, runsWindows);
        return evt.rawType == EventType.Used;
    }

    public static EventType Send(EventType type, Action gui) => Send(new Event { type = type }, gui);
    public static EventType Press(float x, float y, Action gui) => At(x, y, EventType.MouseDown, gui);
    public static EventType Drag(float x, float y, Action gui) => At(x, y, EventType.MouseDrag, gui);
    public static EventType Release(float x, float y, Action gui) => At(x, y, EventType.MouseUp, gui);
    public static EventType Repaint(Action gui) => Send(EventType.Repaint, gui);
    public static EventType Key(string description, Action gui) =>
        Send(Event.KeyboardEvent(description), gui);

    private static EventType At(float x, float y, EventType type, Action gui) {
        Mouse = new Vector2(x, y);
        IsTouched = type != EventType.MouseUp;
        return Send(type, gui);
    }
}
