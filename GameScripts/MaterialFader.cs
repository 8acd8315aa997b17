using OrvelEngine;

/// <summary>Fades the materials of all renderers in its hierarchy in and out.</summary>
public class MaterialFader : MonoBehaviour {
    /// <summary>The material's colour whose alpha is changed.</summary>
    public string colorProperty = "_Color";
    /// <summary>In seconds.</summary>
    public float stepInterval = 0.05f;
    public float fadeDuration = 4;

    private Material[] materials;
    private float alpha = 1;
    private int direction = 1;
    private float elapsed;

    // Others may send their first message before this object's Start.
    private void Awake() {
        Component[] renderers = FindComponentsInHierarchy(typeof(Renderer));
        materials = new Material[renderers.Length];
        for (int i = 0; i < renderers.Length; ++i)
            materials[i] = ((Renderer)renderers[i]).material;
    }

    private void FadeMaterialsIn() { Fade(1); }
    private void FadeMaterialsOut() { Fade(-1); }

    // Continues from the current alpha.
    private void Fade(int newDirection) {
        CancelInvoke();
        direction = newDirection;
        elapsed = 0;
        InvokeRepeating("FadeStep", 0, stepInterval);
    }

    private void FadeStep() {
        elapsed += stepInterval;
        alpha = Mathf.ClampToUnit(alpha + direction * stepInterval / fadeDuration);
        foreach (Material material in materials) {
            Color color = material.GetColor(colorProperty);
            color.a = alpha;
            material.SetColor(colorProperty, color);
        }
        if (elapsed >= fadeDuration)
            CancelInvoke();
    }
}
