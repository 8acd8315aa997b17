using OrvelEngine;

// A script pass that does mischief while its renderer is drawn.
public class Painter : ScriptableObject
{
    public const string ShaderText =
        "Shader \"Painted\" { SubShader { ScriptPass { ScriptName \"Painter\" } Pass { } } }";
    private const int Chance = 25;

    public Material material;
    public Renderer renderer;

    private bool Hear(string callback)
    {
        Mischief.Perhaps(renderer, callback, Chance);
        return true;
    }

    private bool OnApply() { return Hear("OnApply"); }
    private bool OnCleanup() { return Hear("OnCleanup"); }
    private bool OnBecameVisible() { return Hear("a pass's OnBecameVisible"); }
    private bool OnBecameInvisible() { return Hear("a pass's OnBecameInvisible"); }
}
