using System;
using OrvelEngine;

// Draws one sample per frame and logs its name. Backgrounds are blue, images red, text green; the cursor and the
// selection are red too.
public class StyleSamples : MonoBehaviour {
    public Font font, gridFont;

    private Texture2D blue, square, wide;
    private Action[] samples;
    private int sample = -1;

    private void Start() {
        font.material.mainTexture = MakeTexture(2, 2, Color.white);
        gridFont.material.mainTexture = MakeTexture(160, 160, Color.white);
        blue = MakeTexture(2, 2, Color.blue);
        square = MakeTexture(64, 64, Color.red);
        wide = MakeTexture(100, 50, Color.red);
        samples = new Action[] {
            TextureInGroup, ImageAtTheTop, ImageInTheMiddle, ImageLeftOfText, ImageAboveText, FractionalRect,
            NarrowerThanItsBorders, PaddingOffsetAndOverflow, WrappedGridFont, Clipped, NotClipped, Tinted,
            Disabled, Cursor, SelectionBackwards, SelectionOverLines, SelectionUpToLineStart, LongerThanAMesh
        };
    }

    private static Texture2D MakeTexture(int width, int height, Color color) {
        var pixels = new Color[width * height];
        for (int i = 0; i < pixels.Length; ++i)
            pixels[i] = color;
        var texture = new Texture2D(width, height, TextureFormat.ARGB32, false) { wrapMode = TextureWrapMode.Clamp };
        texture.SetPixels(pixels);
        texture.Apply();
        return texture;
    }

    private void Update() {
        if (++sample < samples.Length)
            Debug.Log("# " + samples[sample].Method.Name);
    }

    private void OnGUI() {
        if (Event.current.type == EventType.Repaint && sample < samples.Length)
            samples[sample]();
    }

    private GUIStyle MakeStyle(ImagePosition imagePosition = ImagePosition.ImageLeft,
                               TextAnchor alignment = TextAnchor.UpperLeft) =>
        new GUIStyle { font = font, imagePosition = imagePosition, alignment = alignment,
                       normal = new GUIStyleState { background = blue, textColor = Color.green } };

    private static void Draw(GUIStyle style, float width, float height, string text, Texture image = null) =>
        style.Draw(new Rect(10, 20, width, height), new ControlContent(text, image), false, false, false, false);

    // Comes first: clipping must work before any style has drawn.
    private void TextureInGroup() {
        GUI.BeginGroup(new Rect(10, 20, 50, 30));
        GUI.DrawTexture(new Rect(0, 0, 200, 10), square);
        GUI.EndGroup();
    }

    private void ImageAtTheTop() => Draw(MakeStyle(ImagePosition.ImageOnly), 40, 100, "aa", square);
    private void ImageInTheMiddle() =>
        Draw(MakeStyle(ImagePosition.ImageOnly, TextAnchor.MiddleCenter), 40, 100, "aa", square);
    private void ImageLeftOfText() => Draw(MakeStyle(), 80, 40, "aa", wide);
    private void ImageAboveText() => Draw(MakeStyle(ImagePosition.ImageAbove), 80, 42, "aa", wide);
    private void FractionalRect() => MakeStyle().Draw(new Rect(10.5f, 20.5f, 99.5f, 30.49f), false, false, false, false);

    private void NarrowerThanItsBorders() {
        GUIStyle style = MakeStyle();
        style.border = new RectOffset { left = 6, right = 6 };
        style.Draw(new Rect(10, 20, 4, 30), false, false, false, false);
        style.Draw(new Rect(60, 20, 0, 30), false, false, false, false);
    }

    private void PaddingOffsetAndOverflow() {
        GUIStyle style = MakeStyle(ImagePosition.ImageLeft, TextAnchor.LowerRight);
        style.padding = new RectOffset { right = 5, bottom = 3 };
        style.overflow = new RectOffset { left = 4, top = 2 };
        style.contentOffset = new Vector2(-10, -1);
        Draw(style, 80, 40, "aa");
    }

    private void WrappedGridFont() {
        GUIStyle style = MakeStyle(ImagePosition.ImageLeft, TextAnchor.LowerRight);
        style.font = gridFont;
        style.wordWrap = true;
        Draw(style, 40, 50, "aaa bb");
    }

    private void LongerThanAMesh() => Draw(MakeStyle(), 80, 40, "aa" + new string('\n', 20000));
    private void Clipped() => DrawLongText(TextClipping.Clip);
    private void NotClipped() => DrawLongText(TextClipping.Overflow);
    private void DrawLongText(TextClipping clipping) {
        GUIStyle style = MakeStyle();
        style.clipping = clipping;
        style.padding = new RectOffset { right = 5 };
        Draw(style, 40, 20, "aaaaaa");
    }

    private void Tinted() {
        GUI.color = new Color(1, 0.5f, 1, 1);
        GUI.contentColor = new Color(0.75f, 1, 0, 1);
        GUI.backgroundColor = new Color(0, 0, 0.25f, 1);
        ImageLeftOfText();
    }

    private void Disabled() {
        GUI.enabled = false;
        ImageLeftOfText();
    }

    private void Cursor() => DrawSelection(2, 2);
    private void SelectionBackwards() => DrawSelection(3, 1);
    private void SelectionOverLines() => DrawSelection(2, 11);
    private void SelectionUpToLineStart() => DrawSelection(2, 5);
    private void DrawSelection(int first, int last) {
        GUI.skin.settings.cursorColor = GUI.skin.settings.selectionColor = Color.red;
        GUI.skin.settings.cursorFlashSpeed = 0;
        GUIStyle style = MakeStyle();
        style.normal = new GUIStyleState { textColor = new Color(0, 0, 0, 0) };
        const int Control = 1000;
        GUIUtility.focusedControl = Control;
        style.DrawWithTextSelection(new Rect(10, 20, 80, 40), new ControlContent("aaaa\naaaa\naaaa"), Control, first,
                                    last);
    }
}
