using OrvelEngine;

// Draws a texture of four columns (red, green, green, and a fully transparent blue) below the panel, in all
// the ways that the GUI offers.
public class Prints : MonoBehaviour
{
    private Texture2D texture;

    private void Start()
    {
        texture = new Texture2D(4, 2) { filterMode = FilterMode.Point };
        for (int y = 0; y < 2; ++y)
        {
            texture.SetPixel(0, y, Color.red);
            texture.SetPixel(1, y, Color.green);
            texture.SetPixel(2, y, Color.green);
            texture.SetPixel(3, y, new Color(0, 0, 1, 0));
        }
        texture.Apply();
    }

    private void OnGUI()
    {
        GUI.DrawTexture(new Rect(10, 320, 40, 40), texture);
        GUI.DrawTexture(new Rect(60, 320, 40, 40), texture, TextureScaleMode.Crop);
        GUI.DrawTexture(new Rect(110, 320, 40, 40), texture, TextureScaleMode.Fit, false);
        GUI.BeginGroup(new Rect(160, 320, 20, 20));
        GUI.DrawTexture(new Rect(0, 0, 40, 40), texture);
        GUI.EndGroup();
        GUI.BeginGroup(new Rect(210, 320, 20, 20));
        GUI.DrawTexture(new Rect(-20, 0, 40, 40), texture, TextureScaleMode.Stretch, false);
        GUI.EndGroup();
        GUI.color = new Color(0.5f, 1, 1, 1);
        GUI.DrawTexture(new Rect(260, 320, 40, 40), texture);
        GUI.color = Color.white;

        GUIUtility.RotateGuiAround(90, new Vector2(30, 400));
        GUI.DrawTexture(new Rect(10, 380, 40, 40), texture);
        GUI.matrix = Matrix4x4.identity;
        GUIUtility.ScaleGuiAround(new Vector2(2, 2), new Vector2(60, 380));
        GUI.DrawTexture(new Rect(60, 380, 20, 20), texture);
        GUI.matrix = Matrix4x4.identity;
        // The panel's window shows and works nevertheless.
        throw new System.InvalidOperationException("The prints are done.");
    }
}
