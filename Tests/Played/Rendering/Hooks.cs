using System;
using OrvelEngine;

public class HookedPass : ScriptableObject
{
    public static Func<bool> apply;
    public static Action cleanup;

    private bool OnApply() { return apply(); }
    private void OnCleanup() { if (cleanup != null) cleanup(); }
}

public class UnsupportedPass : ScriptableObject
{
    private bool OnIsSupported() { return false; }
}

public class HookedFilter : MonoBehaviour
{
    public Action<RenderTexture, RenderTexture> filter;

    private void OnRenderImage(RenderTexture source, RenderTexture destination) { filter(source, destination); }
}

public class StaysEnabled : MonoBehaviour
{
    private void OnBecameInvisible() { if (enabled && renderer) renderer.enabled = true; }
}

public class HookedCamera : MonoBehaviour
{
    public Action preCull, postRender;

    private void OnPreCull() { preCull(); }
    private void OnPostRender() { postRender(); }
}

public class HookedRenderer : MonoBehaviour
{
    public Action willRender;

    private void OnWillRenderObject() { willRender(); }
}

public class HookedGUI : MonoBehaviour
{
    public Action draw;

    private void OnGUI() { draw(); }
}
