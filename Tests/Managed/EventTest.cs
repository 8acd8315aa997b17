using System;
using OrvelEngine;
using Modifiers = OrvelEngine.Event.Modifiers;

static class EventTest {
    private struct KeyCase {
        public string text;
        public int key, character;
        public Modifiers modifiers;
    }

    public static void KeysAreDescribedByText() {
        var cases = new[] {
            new KeyCase { text = "a", key = 97, character = 'a' },
            new KeyCase { text = "^a", key = 97, modifiers = Modifiers.Control },
            new KeyCase { text = "#&%F1", key = 282, modifiers = Modifiers.Shift | Modifiers.Alt |
                                                                 Modifiers.Command | Modifiers.FunctionKey },
            new KeyCase { text = "$", key = 36, character = '$' },
            new KeyCase { text = "return", key = 13, character = '\n' },
            new KeyCase { text = "Space", character = ' ' },
            new KeyCase { text = "[7]", key = 263, character = '7' },
            new KeyCase { text = "pgup", key = 280, modifiers = Modifiers.FunctionKey },
            new KeyCase { text = "tab", key = 9 },
        };
        foreach (KeyCase c in cases) {
            Event evt = Event.KeyboardEvent(c.text);
            Check.Equal(EventType.KeyDown, evt.type, "the type of " + c.text);
            Check.Equal((KeyCode)c.key, evt.keyCode, "the key of " + c.text);
            Check.Equal((char)c.character, evt.character, "the character of " + c.text);
            Check.Equal(c.modifiers, evt.modifiers, "the modifiers of " + c.text);
        }
        Check.Throws<IndexOutOfRangeException>(() => Event.KeyboardEvent("#"), "a prefix alone");
    }

    public static void EventsEqualByWhatTheyTell() {
        var a = new Event { type = EventType.KeyDown, keyCode = KeyCode.A, character = 'a' };
        var b = new Event { type = EventType.KeyDown, keyCode = KeyCode.A, character = 'A' };
        Check.True(a.Equals(b) && a.GetHashCode() == b.GetHashCode(), "the same key");
        b.modifiers = Modifiers.Shift;
        Check.False(a.Equals(b), "the same key with shift");
        var here = new Event { mousePosition = new Vector2(3, 4) };
        Check.Equal(37 * new Vector2(3, 4).GetHashCode(), here.GetHashCode(), "the hash of a place");
        Check.False(new Event { type = EventType.Repaint }.Equals(new Event { type = EventType.Repaint }),
                    "two repaints equal");
    }

    public static void ControlsHearWhatIsMeantForThem() {
        // Read in a group that the mouse is outside of, or in a disabled GUI.
        foreach (bool enabled in new[] { true, false }) {
            foreach (EventType type in new[] { EventType.MouseDown, EventType.MouseDrag, EventType.KeyDown,
                                               EventType.Repaint }) {
                EventType own = EventType.Ignore, forHolder = EventType.Ignore, forOther = EventType.Ignore;
                GUIStage.Mouse = new Vector2(500, 0);
                GUIStage.Send(type, () => {
                    GUI.BeginGroup(new Rect(0, 0, 10, 10));
                    GUI.enabled = enabled;
                    if (Event.current.rawType == type) {
                        own = Event.current.type;
                        GUIUtility.capturedControl = 1000;
                        forHolder = Event.current.GetTypeForControl(1000);
                        forOther = Event.current.GetTypeForControl(1001);
                        GUIUtility.capturedControl = 0;
                    }
                    GUI.enabled = true;
                    GUI.EndGroup();
                });
                string what = type + (enabled ? "" : " in a disabled GUI");
                EventType ifEnabled = enabled || type == EventType.Repaint ? type : EventType.Ignore;
                Check.Equal(type == EventType.MouseDown ? EventType.Ignore : ifEnabled, own, what);
                Check.Equal(ifEnabled, forHolder, what + " for the one that holds the mouse");
                Check.Equal(type == EventType.Repaint ? type : EventType.Ignore, forOther,
                            what + " for another control");
            }
        }
    }
}
