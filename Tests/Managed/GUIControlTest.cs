using System;
using System.Linq;
using OrvelEngine;

static class GUIControlTest {
    private static readonly Rect place = new Rect(10, 10, 100, 20);

    public static void ClicksBeginAndEndOnTheControl() {
        int first = 0, second = 0;
        bool isOn = false;
        Action gui = () => {
            first += GUI.Button(place, "a") ? 1 : 0;
            // Half under the first.
            second += GUI.Button(new Rect(60, 10, 100, 20), "b") ? 1 : 0;
            isOn = GUI.Toggle(new Rect(10, 50, 100, 20), isOn, "c");
        };
        // Down, up, and what had been clicked by then.
        var cases = new[] {
            new { down = 20, up = 30, first = 1, second = 0 },
            new { down = 20, up = 130, first = 0, second = 0 },
            new { down = 130, up = 140, first = 0, second = 1 },
            new { down = 70, up = 70, first = 1, second = 0 },
            new { down = 300, up = 20, first = 0, second = 0 },
        };
        foreach (var c in cases) {
            first = second = 0;
            EventType press = GUIStage.Press(c.down, 15, gui);
            Check.Equal(c.down < 160 ? EventType.Used : EventType.MouseDown, press, "a press at " + c.down);
            GUIStage.Repaint(gui);
            GUIStage.Release(c.up, 15, gui);
            Check.Equal(c.first, first, "clicks on the first from " + c.down + " to " + c.up);
            Check.Equal(c.second, second, "clicks on the second from " + c.down + " to " + c.up);
            Check.Equal(0, GUIUtility.capturedControl, "who holds the mouse");
        }

        GUIStage.Press(15, 55, gui);
        Check.False(isOn, "switched by the press");
        GUIStage.Release(15, 55, gui);
        Check.True(isOn, "switched by the release");
        GUIStage.Repaint(gui);
        Check.Equal("a (10, 10, 100, 20)|b (60, 10, 100, 20)|c (10, 50, 100, 20) on",
                    string.Join("|", GUIStage.Drawn), "what is drawn");
    }

    public static void RepeatButtonsGoOnWhileHeld() {
        int count = 0;
        bool isEnabled = true;
        Action gui = () => {
            GUI.enabled = isEnabled;
            count += GUI.RepeatButton(place, "a") ? 1 : 0;
        };
        GUIStage.Press(20, 15, gui);
        GUIStage.Repaint(gui);
        GUIStage.Repaint(gui);
        Check.Equal(2, count, "frames held");
        GUIStage.Drag(300, 15, gui);
        GUIStage.Repaint(gui);
        Check.Equal(2, count, "frames held beside it");
        GUIStage.Drag(20, 15, gui);
        isEnabled = false;
        GUIStage.Repaint(gui);
        Check.Equal(2, count, "frames held while disabled");
        isEnabled = true;
        GUIStage.Repaint(gui);
        GUIStage.Release(20, 15, gui);
        GUIStage.Repaint(gui);
        Check.Equal(4, count, "frames held in all, with the release");
    }

    public static void ControlsKeepTheirIds() {
        int[] ids = null;
        bool showsLabel = false, showsBox = false;
        Action gui = () => {
            if (showsLabel)
                GUI.Label(place, "label");
            if (showsBox)
                GUI.Box(place, "box");
            ids = new[] { GUIUtility.AllocateControlId(1, FocusKind.MouseOnly),
                          GUIUtility.AllocateControlId(1, FocusKind.MouseOnly),
                          GUIUtility.AllocateControlId(2, FocusKind.MouseOnly) };
        };
        GUIStage.Repaint(gui);
        int[] before = ids;
        Check.Equal(3, before.Distinct().Count(), "different ids");
        showsLabel = showsBox = true;
        GUIStage.Repaint(gui);
        GUIStage.Repaint(gui);
        showsBox = false;
        GUIStage.Repaint(gui);
        Check.Equal(string.Join(" ", before), string.Join(" ", ids), "the ids after others came and went");
    }

    public static void GUICallsEndHoweverTheFunctionEnds() {
        Check.Throws<ArgumentException>(() => GUI.Button(place, "a"), "a button outside of OnGUI");
        GUIStage.Repaint(() => {
            GUI.BeginGroup(place);
            GUIUtility.AbortGUI();
        });
        Check.Throws<ArgumentException>(() => GUI.Button(place, "a"), "a button after an abort");
        Check.Throws<FormatException>(() => GUIStage.Repaint(() => { throw new FormatException(); }),
                                      "an error in OnGUI");
        Check.Throws<ArgumentException>(() => GUI.Button(place, "a"), "a button after an error");
    }

    private struct SliderCase {
        public float start, end, value, press, drag;
        public float pressed, dragged;
    }

    public static void SlidersFollowTheFinger() {
        var cases = new[] {
            // 112 wide with a thumb of 12: 10 pixels for each of ten steps.
            new SliderCase { end = 10, value = 0, press = 56, drag = 76, pressed = 5, dragged = 7 },
            new SliderCase { end = 10, value = 5, press = 56, drag = 46, pressed = 5, dragged = 4 },
            new SliderCase { end = 10, value = 0, press = 111, drag = 500, pressed = 10, dragged = 10 },
            new SliderCase { start = 10, value = 10, press = 56, drag = 36, pressed = 5, dragged = 7 },
            // Outside of its range until it is moved.
            new SliderCase { end = 10, value = 30, press = 105, drag = 95, pressed = 30, dragged = 9 },
            // No range at all.
            new SliderCase { start = 3, end = 3, value = 3, press = 56, drag = 76, pressed = 3, dragged = 3 },
        };
        foreach (SliderCase c in cases) {
            float value = c.value;
            Action gui = () =>
                value = GUI.HorizontalSlider(new Rect(0, 0, 112, 20), value, c.start, c.end);
            string what = "a slider from " + c.start + " to " + c.end + " at " + c.value;
            GUIStage.Press(c.press, 10, gui);
            Check.Near(c.pressed, value, what + " pressed");
            GUIStage.Drag(c.drag, 10, gui);
            Check.Near(c.dragged, value, what + " dragged");
            GUIStage.Release(c.drag, 10, gui);
            GUIStage.Repaint(gui);
            Check.False(GUIStage.Drawn.Any(line => line.Contains("NaN")), what + " drawn nowhere");
        }
    }

    public static void WhatIsFlatStaysAsItIs() {
        float value = 0;
        float width = 1;
        Action gui = () => {
            Matrix4x4 turned = Matrix4x4.identity;
            turned.m00 = width;
            GUI.matrix = turned;
            value = GUI.HorizontalSlider(new Rect(0, 0, 112, 20), value, 0, 10);
        };
        GUIStage.Press(56, 10, gui);
        width = 0;
        GUIStage.Drag(76, 10, gui);
        Check.Near(5, value, "a slider that is dragged while its page turns over");
        width = 1;
        GUIStage.Drag(76, 10, gui);
        GUIStage.Release(76, 10, gui);
        Check.Near(7, value, "the slider dragged on afterwards");
    }

    public static void VerticalSlidersAndScrollbarsFollowTheHeight() {
        float value = 0;
        var thumb = new GUIStyle { fixedHeight = 12 };
        Action slider = () => value =
            GUI.VerticalSlider(new Rect(0, 0, 20, 112), value, 0, 10, new GUIStyle(), thumb);
        GUIStage.Press(10, 56, slider);
        GUIStage.Drag(15, 76, slider);
        GUIStage.Release(15, 76, slider);
        Check.Near(7, value, "the dragged slider");

        Action scrollbar = () => value = GUI.VerticalScrollbar(new Rect(0, 0, 20, 132), value, 10, 0, 100);
        GUIStage.Press(10, 100, scrollbar);
        GUIStage.Release(10, 100, scrollbar);
        Check.Near(16, value, "the scrollbar after a page");
    }

    public static void ScrollbarsPageAndStep() {
        float value = 0, size = 10;
        var arrow = new GUIStyle { fixedWidth = 10 };
        Action gui = () => {
            GUI.skin.horizontalScrollbarLeftButton = GUI.skin.horizontalScrollbarRightButton = arrow;
            value = GUI.HorizontalScrollbar(new Rect(0, 0, 132, 20), value, size, 0, 100);
        };
        GUIStage.Press(100, 10, gui);
        GUIStage.Release(100, 10, gui);
        Check.Near(9, value, "after a page");
        GUIStage.Press(130, 10, gui);
        GUIStage.Repaint(gui);
        GUIStage.Repaint(gui);
        Check.Near(29, value, "after two frames of the arrow");
        GUIStage.Release(130, 10, gui);
        value = 500;
        GUIStage.Repaint(gui);
        Check.Near(90, value, "from beyond the end");
        // Everything can be seen.
        size = 150;
        for (int i = 0; i < 2; ++i) {
            GUIStage.Repaint(gui);
            Check.Near(0, value, "with more room than content");
        }
        Check.Equal(" (10, 0, 112, 20)", GUIStage.Drawn[1], "the thumb that covers all");
    }

    public static void GridsSelectTheNearestCell() {
        int selected = 4;
        var style = new GUIStyle { margin = new RectOffset { left = 4, right = 6, top = 2 } };
        string[] texts = { "a", "b", "c", "d", "e" };
        Action gui = () =>
            selected = GUI.SelectionGrid(new Rect(10, 10, 106, 64), selected, texts, 2, style);
        GUIStage.Repaint(gui);
        Check.Equal("a (0, 0, 50, 20)|b (56, 0, 50, 20)|c (0, 22, 50, 20)|d (56, 22, 50, 20)|" +
                        "e (0, 44, 50, 20) on",
                    string.Join("|", GUIStage.Drawn), "the cells");
        // Where it is let go, and what is selected then.
        foreach (var c in new[] { new[] { 20, 20, 0 }, new[] { 300, 0, 1 }, new[] { 100, 60, 3 },
                                  new[] { 30, 300, 4 } }) {
            GUIStage.Press(20, 20, gui);
            GUIStage.Release(c[0], c[1], gui);
            Check.Equal(c[2], selected, "the cell selected at " + c[0] + ", " + c[1]);
        }
    }

    public static void ScrollViewsMoveTheirContent() {
        Vector2 scroll = Vector2.zero;
        var content = new Rect(0, 0, 200, 100);
        var target = new Rect();
        Vector2 corner = Vector2.zero;
        Action gui = () => {
            GUIStyle bar = GUI.skin.horizontalScrollbar;
            scroll = GUI.BeginScrollView(new Rect(10, 10, 100, 100), scroll, content, bar, bar);
            corner = GUIUtility.GuiToScreen(Vector2.zero);
            if (target.width != 0)
                GUI.ScrollTo(target);
            GUI.EndScrollView();
        };
        scroll = new Vector2(30.4f, 50);
        GUIStage.Repaint(gui);
        Check.Equal(new Vector2(30.4f, 0), scroll, "the position of content that fits in height");
        Check.Equal(new Vector2(-20, 10), corner, "the content's corner, in whole pixels");

        // Left edge and width of what shall be seen, and the position that shows it.
        foreach (var c in new[] { new[] { 40, 20, 30 }, new[] { 120, 40, 60 }, new[] { 10, 10, 10 },
                                  new[] { 20, 180, 20 } }) {
            target = new Rect(c[0], 0, c[1], 10);
            scroll.x = 30;
            GUIStage.Repaint(gui);
            target = new Rect();
            GUIStage.Repaint(gui);
            Check.Near(c[2], scroll.x, "the position for " + c[0] + ", " + c[1]);
        }
    }

    public static void ScrollRequestsInUsedEventsReachNoOtherView() {
        var scroll = new Vector2[2];
        Action gui = () => {
            bool isClicked = GUI.Button(new Rect(0, 0, 100, 30), "to the end");
            for (int i = 0; i < 2; ++i) {
                scroll[i] = GUI.BeginScrollView(new Rect(110 * i, 50, 100, 100), scroll[i], new Rect(0, 0, 50, 500));
                if (isClicked && i == 1)
                    GUI.ScrollTo(new Rect(0, 400, 50, 20));
                GUI.EndScrollView();
            }
        };
        for (int click = 0; click < 2; ++click) {
            GUIStage.Press(10, 10, gui);
            GUIStage.Release(10, 10, gui);
        }
        Check.Equal(Vector2.zero, scroll[0], "the first view's position");
    }

    public static void ScrollRequestsEndWithTheirPage() {
        var bar = new GUIStyle { fixedWidth = 15, fixedHeight = 15 };
        var target = new Rect(0, 280, 50, 20);
        int page = 0, chatHeight = 500;
        var scroll = new Vector2[2];
        Action gui = () => {
            scroll[page] = GUI.BeginScrollView(new Rect(0, 0, 100, 100), scroll[page],
                                               new Rect(0, 0, 50, page == 0 ? chatHeight : 500), bar, bar);
            // As with automatic layout, which knows no places in the layout event.
            if (page == 0 && Event.current.type != EventType.Layout)
                GUI.ScrollTo(target);
            GUI.EndScrollView();
        };
        // Where the script has scrolled to itself, and where the request lets it stay.
        foreach (var c in new[] { new[] { 0, 215 }, new[] { 250, 250 }, new[] { 190, 215 } }) {
            scroll[0].y = c[0];
            for (int frame = 0; frame < 2; ++frame)
                GUIStage.Repaint(gui);
            Check.Near(c[1], scroll[0].y, "the position after " + c[0]);
        }
        GUIStage.Press(92, 2, gui);
        GUIStage.Repaint(gui);
        Check.Near(215, scroll[0].y, "the position while the scrollbar is touched");
        GUIStage.Release(92, 2, gui);

        // The last line is asked for a little beyond the end, as if there were a horizontal scrollbar.
        foreach (var c in new[] { new[] { 280, 500 }, new[] { 480, 500 }, new[] { 80, 100 } }) {
            target.y = c[0];
            chatHeight = c[1];
            page = 0;
            for (int frame = 0; frame < 3; ++frame)
                GUIStage.Repaint(gui);
            page = 1;
            GUIStage.Repaint(gui);
            Check.Equal(Vector2.zero, scroll[1], "the position of the next page's list after line " + c[0]);
        }
    }

    public static void ScrollRequestsHoldForScriptsThatMoveTheList() {
        var scroll = Vector2.zero;
        bool isAsked = false;
        Action gui = () => {
            scroll = GUI.BeginScrollView(new Rect(0, 0, 100, 100), scroll, new Rect(0, 0, 50, 500));
            if (isAsked && Event.current.type == EventType.Repaint)
                GUI.ScrollTo(new Rect(0, 280, 50, 20));
            GUI.EndScrollView();
        };
        foreach (bool asks in new[] { false, true, false }) {
            scroll.y += 2;
            isAsked = asks;
            GUIStage.Repaint(gui);
        }
        Check.Near(200, scroll.y, "the position");
    }

    public static void ScrollRequestsHoldForScriptsThatKeepNoPosition() {
        string places = "";
        Action gui = () => {
            // As without automatic layout, when each event is the only one of its frame.
            if (Event.current.type == EventType.Layout)
                return;
            places += GUI.BeginScrollView(new Rect(0, 0, 100, 100), Vector2.zero, new Rect(0, 0, 50, 500)).y + " ";
            GUI.ScrollTo(new Rect(0, 280, 50, 20));
            GUI.EndScrollView();
        };
        for (int frame = 0; frame < 4; ++frame)
            GUIStage.Repaint(gui);
        Check.Equal("0 200 200 200 ", places, "the positions in four frames");
    }

    public static void DestroyedScriptsTakeTheirControlsAlong() {
        int id = 0;
        GUIStage.Repaint(() => {
            id = GUIUtility.AllocateControlId(FocusKind.MouseOnly);
            GUIUtility.ControlState(typeof(object), id);
        });
        Check.True(GUIUtility.PeekControlState(typeof(object), id) != null, "there is a state after the event");
        GUIUtility.ForgetScript(GUIStage.Script);
        Check.Equal(null, GUIUtility.PeekControlState(typeof(object), id), "the state");
    }

    public static void SkinsFindStylesByName() {
        var skin = new GUISkin();
        GUIStyle old = skin.button;
        skin.button = new GUIStyle();
        Check.True(skin.FindStyle("BUTTON") == skin.button && skin.button != old, "the new button");
        Check.Equal("horizontalscrollbarleftbutton", skin.horizontalScrollbarLeftButton.name, "its name");
        GUIStyle missing = skin.GetStyle("nothing");
        Check.True(missing == skin.GetStyle("no"), "one style for all that are missing");
        Check.Equal(Color.red, missing.normal.textColor, "its colour");
        Check.Equal(20, skin.Cast<GUIStyle>().Count(), "styles");

        var copy = new GUIStyle(skin.button) { hover = new GUIStyleState { textColor = Color.green } };
        Check.Equal(Color.green, copy.hover.textColor, "the copy's colour");
        Check.Equal(Color.black, skin.button.hover.textColor, "the source's colour");
    }
}
