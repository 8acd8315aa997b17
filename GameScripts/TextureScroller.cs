using OrvelEngine;

/// <summary>Rocks a surface's texture gently to and fro, like water.</summary>
public class TextureScroller : MonoBehaviour {
    private const float SwingsPerSecond = 0.2f;
    private const float MaxOffset = 0.05f;

    public Renderer scrolledRenderer;

    private void Update() {
        float offset = Mathf.Bounce(Time.time * SwingsPerSecond, 1) * MaxOffset;
        scrolledRenderer.material.mainTextureOffset = new Vector2(offset, offset);
    }
}
