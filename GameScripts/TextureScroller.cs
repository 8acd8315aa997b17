using OrvelEngine;

/// <summary>Rocks a surface's texture gently to and fro, like water.</summary>
public class TextureScroller : MonoBehaviour {
    public Renderer scrolledRenderer;

    private void Update() {
        float offset = Mathf.Bounce(Time.time * 0.2f, 1) * 0.05f;
        scrolledRenderer.material.mainTextureOffset = new Vector2(offset, offset);
    }
}
