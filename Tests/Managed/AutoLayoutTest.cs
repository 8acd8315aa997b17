using System;
using System.Linq;
using OrvelEngine;

static class AutoLayoutTest {
    private static readonly GUIStyle plain = new GUIStyle { stretchWidth = false };

    private static LayoutItem Item(float min, float max) => new LayoutItem(min, max, min, max, plain);

    // Where the items of a row, or of a column, end up when it gets that much room.
    private static string Place(bool vertical, float size, GUIStyle style, params LayoutItem[] items) {
        var box = new LayoutBox(style) { vertical = vertical };
        foreach (LayoutItem item in items)
            box.Add(item);
        box.CalcWidth();
        box.SetHorizontal(10, size);
        box.CalcHeight();
        box.SetVertical(10, size);
        return string.Join(" ", items.Select(item => vertical ? item.rect.y + "+" + item.rect.height
                                                              : item.rect.x + "+" + item.rect.width));
    }

    public static void RoomIsSharedOutInLine() {
        var spaced = new GUIStyle { stretchWidth = false, margin = new RectOffset { left = 4, right = 6,
                                                                                    top = 4, bottom = 6 } };
        var padded = new GUIStyle { padding = new RectOffset { left = 5, right = 5, top = 5, bottom = 5 } };
        Func<float, int, LayoutItem> stretching = (size, weight) => {
            LayoutItem item = Item(size, size);
            item.stretchWidth = item.stretchHeight = weight;
            return item;
        };
        foreach (bool vertical in new[] { false, true }) {
            string what = vertical ? "a column" : "a row";
            Check.Equal("10+50 60+60", Place(vertical, 200, GUIStyle.none, Item(50, 50), Item(60, 60)),
                        what + " with more than enough");
            Check.Equal("10+60 70+20", Place(vertical, 80, GUIStyle.none, Item(20, 100), Item(20, 20)),
                        what + " with half of what it would like");
            Check.Equal("10+21 31+10010",
                        Place(vertical, 10031, GUIStyle.none, stretching(20, 1), stretching(10, 10000)),
                        what + " with a flexible space");
            Check.Equal("10+10 20+10 31+10",
                        Place(vertical, 31.5f, GUIStyle.none, Item(0, 21), Item(0, 21), Item(0, 21)),
                        what + " of halves, each rounded by itself");
            Check.Equal("10+20 36+20",
                        Place(vertical, 100, GUIStyle.none, new LayoutItem(20, 20, 20, 20, spaced),
                              new LayoutItem(20, 20, 20, 20, spaced)),
                        what + " with margins");
            Check.Equal("15+20 35+20", Place(vertical, 100, padded, Item(20, 20), Item(20, 20)),
                        what + " with padding");
        }
    }

    private struct HintCase {
        public LayoutHint[] hints;
        public float min, max;
        public int stretch;
    }

    public static void HintsOverrideStyles() {
        var cases = new[] {
            new HintCase { hints = null, min = 40, max = 40, stretch = 1 },
            new HintCase { hints = new[] { AutoLayoutGUI.HintMinWidth(50), AutoLayoutGUI.HintMaxWidth(30) },
                           min = 30, max = 30 },
            new HintCase { hints = new[] { AutoLayoutGUI.HintMaxWidth(30), AutoLayoutGUI.HintMinWidth(50) },
                           min = 50, max = 50 },
            new HintCase { hints = new[] { AutoLayoutGUI.HintFixedWidth(70) }, min = 70, max = 70 },
            new HintCase { hints = new[] { AutoLayoutGUI.HintFixedWidth(70),
                                           AutoLayoutGUI.HintStretchWidth(true) },
                           min = 70, max = 70, stretch = 1 },
        };
        for (int i = 0; i < cases.Length; ++i) {
            var item = new LayoutItem(40, 40, 20, 20, new GUIStyle(), cases[i].hints);
            Check.Equal(cases[i].min, item.minWidth, "the least width of case " + i);
            Check.Equal(cases[i].max, item.maxWidth, "the greatest width of case " + i);
            Check.Equal(cases[i].stretch, item.stretchWidth, "the stretching of case " + i);
        }
        Check.Throws<InvalidCastException>(
            () => new LayoutItem(0, 0, 0, 0, plain, new[] { new LayoutHint(LayoutHintKind.MinWidth, 3) }),
            "a whole number as a width");
    }

    public static void ControlsGetTheirPlaces() {
        var wrapping = new GUIStyle { wordWrap = true };
        Action gui = () => {
            AutoLayoutGUI.BeginArea(new Rect(100, 50, 100, 200));
            AutoLayoutGUI.BeginHorizontal();
            AutoLayoutGUI.Label("ab", plain);
            AutoLayoutGUI.FlexibleSpace();
            AutoLayoutGUI.Label("c", plain);
            AutoLayoutGUI.EndHorizontal();
            AutoLayoutGUI.Toolbar(0, new string[0], plain);
            AutoLayoutGUI.Space(7);
            AutoLayoutGUI.Label("fifteen letters", wrapping);
            AutoLayoutGUI.SelectionGrid(0, new[] { "x", "yy", "z" }, 2, plain);
            AutoLayoutGUI.EndArea();
            AutoLayoutGUI.Label("outside", plain);
        };
        GUIStage.Repaint(gui);
        Check.Equal("ab (0, 0, 20, 20)|c (90, 0, 10, 20)|fifteen letters (0, 27, 100, 40)|" +
                        // The grid draws from its own corner.
                        "yy (20, 0, 20, 20)|z (0, 20, 20, 20)|x (0, 0, 20, 20) on|outside (0, 0, 70, 20)",
                    string.Join("|", GUIStage.Drawn), "the places");
    }

    public static void LayoutPassesTakeTheScreenOrAGivenWidth() {
        float height = 0;
        foreach (bool isFullScreen in new[] { true, false }) {
            GUIUtility.BeginGUI(new Event { type = EventType.Layout }, 0, GUIStage.Script, true);
            LayoutEngine.ReserveRect(10, 1000, 30, 1000);
            if (isFullScreen)
                LayoutEngine.RunFullScreenLayoutPass();
            else
                height = LayoutEngine.RunLayoutPassForWidth(200);
            Rect place = LayoutEngine.currentGroup.rect;
            GUIUtility.EndGUI(false, false);
            Check.Equal(new Rect(0, 0, isFullScreen ? 480 : 200, 320), place, "the root group");
        }
        Check.Equal(30f, height, "the height needed");
    }

    public static void ClicksReachControlsInAreas() {
        int clicks = 0;
        bool isLayoutSame = true;
        Action gui = () => {
            AutoLayoutGUI.BeginArea(new Rect(100, 50, 100, 100));
            AutoLayoutGUI.Label("a");
            if (AutoLayoutGUI.Button("b"))
                ++clicks;
            AutoLayoutGUI.EndArea();
            AutoLayoutGUI.BeginVertical();
            AutoLayoutGUI.Label("c");
            if (!isLayoutSame && Event.current.type == EventType.Repaint)
                AutoLayoutGUI.Label("d");
            AutoLayoutGUI.EndVertical();
        };
        GUIStage.Press(110, 80, gui);
        GUIStage.Release(110, 80, gui);
        Check.Equal(1, clicks, "clicks on the second line of the area");
        isLayoutSame = false;
        Check.Throws<ArgumentException>(() => GUIStage.Repaint(gui), "a control that the layout lacks");
        isLayoutSame = true;
        GUIStage.Repaint(gui);
        Check.Equal(3, GUIStage.Drawn.Count, "controls after the error");
    }

    public static void ScrollViewsMakeRoomForTheirBars() {
        var bar = new GUIStyle { name = "bar", fixedWidth = 15, fixedHeight = 15 };
        var row = new GUIStyle();
        int lines = 0;
        bool isAlwaysShown = false, isBesideSpace = false;
        float viewWidth = 0;
        Action gui = () => {
            AutoLayoutGUI.BeginArea(new Rect(0, 0, 200, 100));
            AutoLayoutGUI.BeginHorizontal();
            AutoLayoutGUI.BeginScrollView(Vector2.zero, false, isAlwaysShown, bar, bar);
            for (int i = 0; i < lines; ++i)
                AutoLayoutGUI.Label("line" + i, row);
            AutoLayoutGUI.EndScrollView();
            viewWidth = LayoutEngine.PreviousRect().width;
            if (isBesideSpace)
                AutoLayoutGUI.FlexibleSpace();
            AutoLayoutGUI.EndHorizontal();
            AutoLayoutGUI.EndArea();
        };
        Action<int, int, string> check = (count, width, what) => {
            lines = count;
            GUIStage.Repaint(gui);
            Check.True(GUIStage.Drawn.Contains("line2 (0, 40, " + width + ", 20)"),
                       count + " lines " + what + " are " + width + " wide");
        };
        check(5, 200, "that fit");
        check(6, 185, "that do not fit");
        isAlwaysShown = true;
        check(5, 185, "beside a bar that is always shown");
        isAlwaysShown = false;
        isBesideSpace = true;
        check(6, 50, "in a view as narrow as can be");
        Check.Equal(65f, viewWidth, "the width of the view");
    }

    public static void ScrollViewsShowTheControlAskedFor() {
        var bar = new GUIStyle { name = "bar", fixedWidth = 15, fixedHeight = 15 };
        Vector2 scroll = Vector2.zero;
        Action gui = () => {
            AutoLayoutGUI.BeginArea(new Rect(0, 0, 200, 115));
            scroll = AutoLayoutGUI.BeginScrollView(scroll, bar, bar);
            for (int i = 0; i < 20; ++i) {
                AutoLayoutGUI.Label("line" + i, new GUIStyle());
                if (i == 14)
                    GUI.ScrollTo(LayoutEngine.PreviousRect());
            }
            AutoLayoutGUI.EndScrollView();
            AutoLayoutGUI.EndArea();
        };
        GUIStage.Repaint(gui);
        GUIStage.Repaint(gui);
        Check.Equal(new Vector2(0, 200), scroll, "the position that shows the line");
        // Other tests must not get the last request.
        GUIUtility.ForgetScript(GUIStage.Script);
    }
}
