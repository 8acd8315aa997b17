using System;
using System.Collections.Generic;
using OrvelEngine;

static class GUIWindowTest {
    private static readonly GUIStyle frame = new GUIStyle();

    public static void PressesGoToTheFrontWindow() {
        string pressed = "";
        GUIStyle style = frame;
        Action gui = () => {
            for (int i = 0; i < 2; ++i)
                GUI.Window(i, new Rect(50 * i, 0, 100, 100), id => {
                    if (Event.current.type == EventType.MouseDown)
                        pressed += id;
                }, "w" + i, style);
            if (Event.current.type == EventType.MouseDown)
                pressed += "script";
        };
        GUIStage.Mouse = new Vector2(300, 300);
        GUIStage.Repaint(gui);
        Check.Equal("w1 (50, 0, 100, 100)|w0 (0, 0, 100, 100)", string.Join("|", GUIStage.Drawn),
                    "the later window is behind");
        // In the overlap, on the one behind, in the overlap again, beside both.
        foreach (var c in new[] { new { x = 75, first = "0" }, new { x = 125, first = "1" },
                                  new { x = 75, first = "1" }, new { x = 300, first = "script" } }) {
            pressed = "";
            GUIStage.Press(c.x, 50, gui);
            Check.Equal(c.first, pressed, "who is pressed at " + c.x);
        }
        GUIStage.Repaint(gui);
        Check.Equal("w0 (0, 0, 100, 100)|w1 (50, 0, 100, 100)", string.Join("|", GUIStage.Drawn),
                    "the pressed window is in front, and none has the focus");
        GUIStage.Repaint(gui + (() => GUI.BringWindowToFront(0)));
        pressed = "";
        GUIStage.Press(75, 50, gui);
        GUIStage.Repaint(gui + (() => GUI.BringWindowToBack(0)));
        GUIStage.Press(75, 50, gui);
        Check.Equal("01", pressed, "who is pressed after a script has changed the order");
        // A window that cannot be seen hides nothing.
        style = GUIStyle.none;
        pressed = "";
        GUIStage.Press(75, 50, gui);
        Check.Equal("1script", pressed, "who is pressed through a window without a frame");
        GUIStage.Repaint(() => {});
        GUIStage.Repaint(() => GUI.Window(1, new Rect(0, 0, 10, 10), id => {}, "new", frame));
        Check.Equal(1, GUIStage.Drawn.Count, "windows that are still declared");
        GUIStage.Repaint(() => {});
    }

    public static void FingersOnAWindowTouchNothingBehindIt() {
        var place = new Rect(0, 0, 100, 20);
        Action gui = () => {
            GUI.Box(place, "behind");
            GUI.Window(1, new Rect(0, 0, 100, 100), id => GUI.Box(place, "inside"), "w", frame);
        };
        GUIStage.Repaint(gui);
        GUIStage.Press(50, 10, gui);
        GUIStage.Repaint(gui);
        Check.Equal("behind (0, 0, 100, 20)|w (0, 0, 100, 100) hover on|inside (0, 0, 100, 20) hover",
                    string.Join("|", GUIStage.Drawn), "what is touched");
        GUIStage.Release(50, 10, gui);
        GUIStage.Repaint(() => {});
    }

    public static void EveryChangeOfTheOrderCounts() {
        var shown = new List<int> { 1, 2, 3 };
        Action gui = () => shown.ForEach(i => GUI.Window(i, new Rect(0, 0, 10, 10), id => {}, "" + i, frame));
        Action<string, string, Action> expect = (order, what, change) => {
            GUIStage.Repaint(gui + change);
            Check.Equal(order, string.Concat(GUIStage.Drawn.ConvertAll(drawn => drawn[0])), what);
        };
        expect("321", "new windows, the front one last", () => {});
        expect("213", "3 brought to the front", () => GUI.BringWindowToFront(3));
        expect("132", "then 2", () => GUI.BringWindowToFront(2));
        expect("123", "then 3 again", () => GUI.BringWindowToFront(3));
        expect("312", "3 brought to the back", () => GUI.BringWindowToBack(3));
        expect("132", "then 1", () => GUI.BringWindowToBack(1));
        shown.Remove(3);
        GUIStage.Repaint(gui);
        shown.Add(4);
        expect("412", "a new window after another was closed", () => {});
        GUIStage.Repaint(() => {});
    }

    public static void WindowsGoOnWhenTheFunctionOfAnotherEnds() {
        string places = "";
        Action end = null;
        Action gui = () => {
            for (int i = 0; i < 3; ++i)
                GUI.Window(i, new Rect(10 * i, 0, 100, 100), id => {
                    if (Event.current.type == EventType.Repaint)
                        places += GUIUtility.GuiToScreen(Vector2.zero).x + "+" + Event.current.mousePosition.x + " ";
                    GUI.BeginGroup(new Rect(5, 5, 50, 50));
                    AutoLayoutGUI.BeginHorizontal();
                    AutoLayoutGUI.Label("in " + id, frame);
                    if (id == 1)
                        end();
                    AutoLayoutGUI.EndHorizontal();
                    GUI.EndGroup();
                }, "w" + i, frame);
        };
        GUIStage.Mouse = new Vector2(50, 150);
        foreach (var c in new[] {
                     new { name = "an exception", end = (Action)(() => { throw new FormatException(); }), reports = 2 },
                     new { name = "AbortGUI", end = (Action)GUIUtility.AbortGUI, reports = 0 } }) {
            end = c.end;
            places = "";
            GUIStage.Repaint(gui);
            Check.Equal("20+30 10+40 0+50 ", places, "the windows' corners, and the mouse in them, with " + c.name);
            Check.True(GUIStage.Drawn.Contains("in 1 (0, 0, 100, 20)"), "what came before " + c.name + " is drawn");
            Check.Equal(c.reports, GUIStage.Messages.Count, "reports of " + c.name + " in two events");
        }
        Check.Equal(EventType.Used, GUIStage.Press(105, 50, gui), "a press on the window that ends early");
        GUIStage.Release(105, 50, gui);
        GUIStage.Repaint(() => Check.Throws<ArgumentNullException>(
            () => GUI.Window(1, new Rect(), id => {}, "", null), "a window that has no style to be drawn with"));
        GUIStage.Repaint(() => {});
    }

    public static void WindowsAreDragged() {
        var place = new Rect(10, 10, 100, 50);
        float scale = 1;
        Action gui = () => {
            GUI.matrix = Matrix4x4.Scaling(new Vector3(scale, scale, 1));
            place = GUI.Window(3, place, id => GUI.DragWindow(new Rect(0, 0, 100, 20)), "w", frame);
        };
        foreach (float s in new[] { 1f, 2f }) {
            scale = s;
            place = new Rect(10, 10, 100, 50);
            GUIStage.Press(20 * s, 45 * s, gui);
            GUIStage.Drag(50 * s, 50 * s, gui);
            Check.Equal(new Rect(10, 10, 100, 50), place, "dragged by its middle, scaled by " + s);
            GUIStage.Release(50 * s, 50 * s, gui);
            GUIStage.Press(20 * s, 15 * s, gui);
            GUIStage.Drag(50 * s, 25 * s, gui);
            GUIStage.Release(50 * s, 25 * s, gui);
            Check.Equal(new Rect(40, 20, 100, 50), place, "dragged by its title, scaled by " + s);
        }
        GUIStage.Repaint(() => {});
    }

    public static void WindowsThatDeclareEachOtherAreLaidOutOnce() {
        int layouts = 0;
        WindowCallback fill = null;
        fill = id => {
            if (Event.current.type != EventType.Layout || ++layouts > 100)
                return;
            GUI.Window(id, new Rect(0, 0, 10, 10), fill, "itself", frame);
            GUI.Window(3 - id, new Rect(0, 0, 10, 10), fill, "the other", frame);
        };
        GUIStage.Repaint(() => GUI.Window(1, new Rect(0, 0, 10, 10), fill, "first", frame));
        Check.Equal(2, layouts, "layouts of two windows");
        GUIStage.Repaint(() => {});
    }

    public static void WindowsGrowWithTheirLayout() {
        var place = new Rect(10, 10, 100, 50);
        var plain = new GUIStyle();
        int clicks = 0;
        WindowCallback fill = id => {
            AutoLayoutGUI.Label("twelve chars", plain);
            clicks += AutoLayoutGUI.Button("b", plain) ? 1 : 0;
            // Windows may open others.
            GUI.Window(8, new Rect(200, 0, 50, 50), inner => AutoLayoutGUI.Label("inner", plain), "", frame);
        };
        Action gui = () => place = AutoLayoutGUI.Window(GUIStage.Script, place, fill, "w", frame);
        GUIStage.Repaint(gui);
        GUIStage.Press(20, 35, gui);
        GUIStage.Release(20, 35, gui);
        Check.Equal(new Rect(10, 10, 120, 50), place, "the window");
        Check.Equal(1, clicks, "clicks in it");
        GUIStage.Repaint(gui);
        Check.True(GUIStage.Drawn.Contains("inner (0, 0, 50, 20)"), "the inner window is drawn");
        Check.Equal(0, GUIStage.Messages.Count, "complaints");

        gui = () => AutoLayoutGUI.Window(GUIStage.Script, new Rect(10, 10, 100, 50), fill, "w", frame);
        GUIStage.Press(20, 35, gui);
        GUIStage.Repaint(gui);
        Check.True(GUIStage.Drawn.Contains("w (10, 10, 120, 50) hover on"),
                   "a window that is declared with the same rectangle each time, while it is touched");
        GUIStage.Release(20, 35, gui);
        GUIStage.Repaint(() => {});
    }
}
