using System;
using OrvelEngine;
using static OrvelEngine.TextEditOperation;

static class TextFieldTest {
    // "one t|wo" has the cursor before the w; "[o|ne" is selected from the start up to the cursor.
    private static TextEditor Read(string notation) {
        var editor = new TextEditor { style = GUIStyle.none, rect = new Rect(0, 0, 1000, 1000) };
        int anchor = notation.IndexOf('[');
        int cursor = notation.IndexOf('|');
        if (anchor != -1 && anchor < cursor)
            --cursor;
        else if (anchor != -1)
            --anchor;
        editor.content.text = notation.Replace("[", "").Replace("|", "");
        editor.cursorIndex = cursor;
        editor.selectionIndex = anchor == -1 ? cursor : anchor;
        return editor;
    }

    private static string Write(TextEditor editor) {
        int cursor = editor.cursorIndex, anchor = editor.selectionIndex;
        string text = editor.content.text.Insert(cursor, "|");
        return anchor == cursor ? text : text.Insert(anchor > cursor ? anchor + 1 : anchor, "[");
    }

    private struct EditCase {
        public string before, after;
        public TextEditOperation[] operations;
    }
    private static EditCase Edit(string before, string after, params TextEditOperation[] operations) =>
        new EditCase { before = before, after = after, operations = operations };

    public static void KeysEditAndMove() {
        var cases = new[] {
            Edit("a[bc|d", "a|bcd", MoveLeft),
            Edit("a[bc|d", "abc|d", MoveRight),
            Edit("|ab", "|ab", MoveLeft, Backspace),
            Edit("ab|", "ab|", MoveRight, Delete),
            Edit("a[bc|d", "a|d", Delete),
            Edit("ab|cd", "a|cd", Backspace),
            Edit("ab|cd", "ab|d", Delete),
            // The column is kept over a shorter line.
            Edit("abcd|\ne\nfghi", "abcd\ne\nfghi|", MoveDown, MoveDown),
            Edit("abcd|\ne\nfghi", "abcd\n|e\nfghi", MoveDown, MoveLeft),
            Edit("abc\ndef\ngh|i", "a|bc\ndef\nghi", MoveUp, MoveUp, MoveToLineStart, MoveRight),
            Edit("a|bc\ndef\nghi", "abc\nde|f\nghi", MoveDown, MoveToTextEnd, MoveLeft, MoveUp),
            Edit("ab\ncd|e\nf", "ab\n|cde\nf", MoveToLineStart),
            Edit("ab\n|cde\nf", "ab\ncde|\nf", MoveToLineEnd),
            Edit("ab\ncd|e\nf", "ab\n|cde\nf", MoveToVisualLineStart),
            Edit("ab\nc|de\nf", "ab\ncde|\nf", MoveToVisualLineEnd),
            Edit("don't |stop, now", "don't stop|, now", MoveWordRight),
            Edit("  don't| stop", "  |don't stop", MoveWordLeft),
            Edit("  |don't", "|  don't", MoveWordLeft),
            Edit("ab\nc|d\nef", "ab\ncd|\nef", MoveToNextParagraph),
            Edit("ab\nc|d\nef", "ab\n|cd\nef", MoveToPreviousParagraph),
            Edit("|ab  cd", "ab  |cd", MoveToNextRunStart),
            Edit("|\tab", "\t|ab", MoveToNextRunStart),
            Edit("a|b\ncd", "ab|\ncd", MoveToNextRunStart),
            Edit("ab  |cd", "|ab  cd", MoveToPreviousRunStart),
            Edit("ab\nc|d", "|ab\ncd", MoveToTextStart),
            Edit("ab\nc|d", "|ab\nc[d", SelectToTextStart),
            Edit("a|b\ncd", "a[b\ncd|", SelectToTextEnd),
            Edit("ab\nc|d", "a|b\nc[d", SelectUp),
            Edit("a|b\ncd", "a[b\nc|d", SelectDown),
            Edit("ab\nc|d", "ab\n|c[d", SelectToVisualLineStart),
            Edit("a|b\ncd", "a[b|\ncd", SelectToVisualLineEnd),
            Edit("|ab  cd", "[ab  |cd", SelectToNextRunStart),
            Edit("ab  |cd", "|ab  [cd", SelectToPreviousRunStart),
            Edit("a[bc|d", "abc|d", SelectNone),
            Edit("a|bc", "a[bc|", SelectRight, SelectRight, SelectRight),
            Edit("ab cd| ef", "|ab cd[ ef", SelectWordLeft, SelectWordLeft),
            // Shrinking, it stops where it began.
            Edit("|ab c[d ef", "ab c|d ef", SelectWordRight, SelectWordRight),
            Edit("|ab\ncd", "|ab\ncd", SelectToPreviousParagraph),
            Edit("a[bc|d", "|abc[d", ExtendToVisualLineStart),
            Edit("a|bc[d", "a[bcd|", ExtendToVisualLineEnd),
            Edit("ab|c", "|abc[", SelectAll),
            Edit("a[bc|d", "ad[bc|", Cut, MoveToTextEnd, Paste, SelectLeft, SelectLeft,
                 ExtendToVisualLineEnd),
        };
        foreach (EditCase c in cases) {
            TextEditor editor = Read(c.before);
            foreach (TextEditOperation operation in c.operations) editor.RunEditOperation(operation);
            Check.Equal(c.after, Write(editor), c.before + " after " + string.Join(", ", c.operations));
        }
    }

    public static void ClicksSelect() {
        foreach (var c in new[] { new[] { "say do|n't!", "say [don't|!", "[say don't!|" },
                                  new[] { "a...|", "a[...|", "[a...|" },
                                  new[] { "a|  b\nc", "a[  |b\nc", "[a  b\n|c" },
                                  new[] { "a\n|b", "a\n[b|", "a\n[b|" }, new[] { "|", "|", "|" } }) {
            TextEditor editor = Read(c[0]);
            editor.SelectWordAtCursor();
            Check.Equal(c[1], Write(editor), c[0] + " clicked twice");
            editor = Read(c[0]);
            editor.SelectLineAtCursor();
            Check.Equal(c[2], Write(editor), c[0] + " clicked three times");
        }
    }

    private static readonly Rect[] places = { new Rect(0, 0, 200, 20), new Rect(0, 30, 200, 20) };

    public static void FieldsAreEditedInPlace() {
        string name = "abc", secret = "xyz";
        Action gui = () => {
            name = GUI.TextField(places[0], name, 5);
            secret = GUI.PasswordField(places[1], secret, '*');
        };
        StandInEngine.IsPlayer = false;
        GUIStage.Press(20, 10, gui);
        GUIStage.Release(20, 10, gui);
        foreach (string key in new[] { "d", "#left", "E", "F", "return", "tab" }) GUIStage.Key(key, gui);
        Check.Equal("abefc", name, "the name");
        GUIStage.Press(30, 40, gui);
        GUIStage.Release(30, 40, gui);
        GUIStage.Key("backspace", gui);
        Check.Equal("xy", secret, "the password");
        GUIStage.Repaint(gui);
        Check.False(string.Join("", GUIStage.Drawn).Contains("xy"), "the password can be read");
        GUIUtility.systemCopyBuffer = "before";
        var editor = (TextEditor)GUIUtility.ControlState(typeof(TextEditor), GUIUtility.focusedControl);
        GUIStage.Key("left", gui);
        editor.SelectAll();
        editor.Copy();
        Check.False(editor.Cut(), "the password was cut");
        Check.Equal("before", GUIUtility.systemCopyBuffer, "the copy buffer");
        GUIStage.Press(0, 40, gui);
        GUIStage.Drag(10, 40, gui);
        Check.Equal("[*|*", Write(editor), "the text that a drag selects in");
        GUIStage.Release(10, 40, gui);
        Check.Equal("xy", secret, "the password after a drag");
        StandInEngine.IsPlayer = true;
    }

    // What is typed comes in an event of its own, before the frame is drawn.
    private static void Frame(Action gui) {
        GUIStage.Send(EventType.Ignore, gui);
        GUIStage.Repaint(gui);
    }

    public static void TheScreenKeyboardServesOneFieldAfterTheOther() {
        string name = "abc", secret = "xyz";
        int changes = 0;
        Action gui = () => {
            name = GUI.TextField(places[0], name);
            secret = GUI.PasswordField(places[1], secret, '*');
            changes += GUI.changed ? 1 : 0;
            GUI.Button(new Rect(0, 60, 200, 20), "Log in");
        };
        GUIStage.Press(20, 10, gui);
        GUIStage.Release(20, 10, gui);
        Check.Equal("abc", StandInEngine.KeyboardText, "the keyboard for the name");
        StandInEngine.KeyboardText = "name";
        Frame(gui);
        Check.Equal("name", name, "the name while it is typed");
        Check.Equal(0, changes, "changes before it is done");

        GUIStage.Press(20, 40, gui);
        GUIStage.Release(20, 40, gui);
        Check.Equal("xyz", StandInEngine.KeyboardText, "the keyboard for the password");
        StandInEngine.KeyboardText = "secret";
        Frame(gui);
        Check.Equal("name", name, "the name while the password is typed");
        Check.Equal("xyz", secret, "the password before it is done");
        Check.Equal("****** (0, 30, 200, 20) focus", GUIStage.Drawn[1].Replace(" hover", ""),
                    "what can be seen of it");
        GUIStage.Press(20, 70, gui);
        Frame(gui);
        Check.Equal("secret", secret, "the password while a button is pressed");
        GUIStage.Release(20, 70, gui);
        StandInEngine.KeyboardText = "secrets";
        Frame(gui);
        Check.Equal("secret", secret, "the password while it is typed on");
        StandInEngine.KeyboardDone = true;
        Frame(gui);
        Frame(gui);
        Check.Equal("secrets", secret, "the password");
        Check.Equal(2, changes, "changes in all");
    }
    private struct ScriptCase {
        public string what, before, typed, after, keyboard;
        // What the script makes of the text that the field returns.
        public Func<string, string> change;
    }

    public static void TheScriptsTextGoesIntoTheScreenKeyboard() {
        int number;
        foreach (var c in new[] {
                     new ScriptCase { what = "upper case", before = "A", typed = "Ab", after = "AB",
                                      keyboard = "AB", change = text => text.ToUpper() },
                     new ScriptCase { what = "a message that is sent", before = "hell", typed = "hello!",
                                      after = "", keyboard = "",
                                      change = text => text.EndsWith("!") ? "" : text },
                     // Else nobody could replace the 5 by a 7.
                     new ScriptCase { what = "a number", before = "5", typed = "", after = "5", keyboard = "",
                                      change = text => int.TryParse(text, out number) ? text : "5" }
                 }) {
            // The field above has the text that the script takes out of this one.
            string name = c.before, other = c.before;
            Action gui = () => {
                other = GUI.TextField(places[0], other);
                name = c.change(GUI.TextField(places[1], name));
            };
            GUIStage.Press(20, 40, gui);
            GUIStage.Release(20, 40, gui);
            StandInEngine.KeyboardText = c.typed;
            Frame(gui);
            Frame(gui);
            Check.Equal(c.after, name, c.what);
            Check.Equal(c.before, other, c.what + ", the field above");
            Check.Equal(c.keyboard, StandInEngine.KeyboardText, c.what + " in the keyboard");
        }

        string code = "a";
        Action field = () => code = GUI.TextField(places[0], code);
        GUIStage.Press(20, 10, field);
        StandInEngine.KeyboardText = "ab";
        Frame(field);
        code = "AB";
        StandInEngine.KeyboardText = "abc";
        Frame(field);
        Check.Equal("ABc", code, "a text that was changed between two letters");
    }

    public static void WhatIsTypedStaysInItsField() {
        string first = "", second = "", pin = null;
        Action page = () => pin = GUI.PasswordField(places[0], pin, '*');
        GUIStage.Press(20, 10, page);
        StandInEngine.KeyboardText = "1234";
        Frame(page);
        page = () => first = GUI.TextField(places[0], first);
        Frame(page);
        Check.Equal("", first, "the field that replaces a password");

        GUIStage.Press(20, 10, page);
        StandInEngine.KeyboardText = "Ann";
        Frame(page);
        StandInEngine.KeyboardDone = true;
        second = "Bob";
        Frame(() => second = GUI.TextField(places[0], second));
        Check.Equal("Ann, Bob", first + ", " + second, "the names on two pages");

        // The first letter brings up another control before the field, which gets another id by that.
        first = "";
        page = () => {
            if (first != "")
                GUIUtility.AllocateControlId("Clear".GetHashCode(), FocusKind.MouseOnly);
            first = GUI.TextField(places[0], first);
        };
        GUIStage.Press(20, 10, page);
        foreach (string typed in new[] { "E", "Ev", "", "A" }) {
            StandInEngine.KeyboardText = typed;
            Frame(page);
            Frame(page);
            Check.Equal(typed, first, "the name after a control that comes and goes");
        }

        // So does a field above, and the keyboard's field gets the id of another.
        first = second = "";
        bool hasFirst = true;
        page = () => {
            if (hasFirst)
                first = GUI.TextField(places[0], first);
            second = GUI.TextField(places[1], second);
        };
        GUIStage.Press(20, 40, page);
        foreach (string typed in new[] { "A", "An", "Ann" }) {
            StandInEngine.KeyboardText = typed;
            Frame(page);
            Frame(page);
            hasFirst = !hasFirst;
        }
        Check.Equal(", Ann", first + ", " + second, "the names below a field that comes and goes");

        first = second = "";
        page = () => {
            if (second != "")
                first = GUI.TextField(places[0], first);
            second = GUI.TextField(places[1], second);
        };
        GUIStage.Press(20, 40, page);
        foreach (string typed in new[] { "A", "An" }) {
            StandInEngine.KeyboardText = typed;
            Frame(page);
        }
        Check.Equal(", An", first + ", " + second, "the names when the first letter brings up a field above");

        first = second = "";
        hasFirst = true;
        page = () => {
            first = GUI.TextField(places[0], first);
            if (hasFirst)
                GUI.TextField(places[0], "Bob");
            second = GUI.TextField(places[1], second);
        };
        GUIStage.Press(20, 40, page);
        hasFirst = false;
        Frame(page);
        StandInEngine.KeyboardText = "Ann";
        Frame(page);
        Check.Equal(", Ann", first + ", " + second, "two empty names when a field between them vanishes");

        // The keyboard's field is in a window that has lost the focus.
        first = second = "";
        string changed = "";
        page = () => {
            GUI.Window(1, places[0], id => first = GUI.TextField(places[0], first), "");
            GUI.Window(2, places[1], id => {
                second = GUI.TextField(places[0], second);
                changed += GUI.changed ? second + "!" : "";
            }, "");
        };
        GUIStage.Press(20, 10, page);
        Frame(page + (() => GUI.FocusWindow(2)));
        StandInEngine.KeyboardText = "Ann";
        Frame(page);
        StandInEngine.KeyboardDone = true;
        Frame(page);
        Check.Equal("Ann, ", first + ", " + second, "the names in two windows");
        Check.Equal("", changed, "changes in the other window");
        Frame(() => {});
    }
}
