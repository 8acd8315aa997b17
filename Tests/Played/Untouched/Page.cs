using OrvelEngine;

// A column of random controls, some of them in laid-out windows and areas. None does anything. The seed is the tilt along x.
public class Page : MonoBehaviour
{
    private const int Rows = 3, ControlsPerRow = 3;
    private const int Width = 160, Height = 160, Margin = 8;

    public int column;

    private int[] controls;
    private GUIStyle lit;
    private bool hasTyped;

    private void OnGUI()
    {
        if (Time.frameCount < 2) return;
        if (controls == null) Begin();
        for (int row = 0; row < Rows; ++row)
        {
            int first = row * (ControlsPerRow + 1);
            var place = new Rect(column * Width + Margin, row * Height + Margin, Width - 2 * Margin, Height - 2 * Margin);
            if (controls[first] % 2 == 0)
            {
                AutoLayoutGUI.BeginArea(place);
                Fill(first + 1);
                AutoLayoutGUI.EndArea();
                continue;
            }
            // It grows to its content.
            place.height = Margin;
            AutoLayoutGUI.Window(column * Rows + row, place, id => Fill(first + 1), "", GUI.skin.box);
        }
    }

    private void Begin()
    {
        var random = new System.Random(Mathf.RoundAsInt(iPhoneInput.acceleration.x) * 2 + column);
        controls = new int[Rows * (ControlsPerRow + 1)];
        for (int i = 0; i < controls.Length; ++i) controls[i] = random.Next(6);
        lit = new GUIStyle(GUI.skin.button);
        lit.hover.background = Paint(Color.green);
        lit.active.background = Paint(Color.red);
    }

    private static Texture2D Paint(Color color)
    {
        var texture = new Texture2D(1, 1);
        texture.SetPixel(0, 0, color);
        texture.Apply();
        return texture;
    }

    private void Fill(int first)
    {
        for (int i = first; i < first + ControlsPerRow; ++i)
        {
            Show(controls[i]);
            if (Event.current.type != EventType.Repaint) continue;
            Observer.NoteControl(column * controls.Length + i, LayoutEngine.PreviousRect());
        }
    }

    private void Show(int control)
    {
        switch (control)
        {
            case 0: AutoLayoutGUI.Button("Button", lit); break;
            case 1: AutoLayoutGUI.Toggle(false, "Toggle", lit); break;
            case 2: AutoLayoutGUI.HorizontalSlider(5, 0, 10); break;
            case 3: AutoLayoutGUI.Toolbar(0, new[] { "a", "b" }, lit); break;
            case 4: AutoLayoutGUI.Label("Label"); break;
            default:
                // Typing adds and removes a control that cannot be seen.
                if (hasTyped) AutoLayoutGUI.Space(0);
                if (AutoLayoutGUI.TextField("", GUI.skin.label) != "") hasTyped = !hasTyped;
                break;
        }
    }
}
