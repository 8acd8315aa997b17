using System.Collections;
using OrvelEngine;

// Destroys, adds, switches, clones, reparents and loads at random. The same seed gives the same run.
public static class Mischief
{
    private const int MaxActors = 70;
    private const int MaxNesting = 5;
    private const int MaxDeedsInFrame = 40;

    private static readonly string[] componentNames = {
        "Actor", "Actor", "Actor", "Rigidbody", "BoxCollider", "MeshCollider", "CharacterController", "FixedJoint",
        "ConstantForce", "Camera", "GUILayer", "Skybox", "Light", "Halo", "LensFlare", "Projector", "MeshFilter",
        "MeshRenderer", "SkinnedMeshRenderer", "TrailRenderer", "TextMesh", "GUIText", "Animation", "AudioSource",
        "AudioListener", "MeshParticleEmitter", "NetworkView", "Transform"
    };
    private static readonly ArrayList actors = new ArrayList();
    private static readonly Hashtable heard = new Hashtable();
    private static uint state;
    private static int nesting;
    private static int deedsLeft;

    public static bool isOn;

    public static void Seed(int seed) { state = (uint)seed; }
    public static void Enlist(Actor actor) { actors.Add(actor); }
    public static ICollection HeardCallbacks { get { return heard.Keys; } }

    // Returns the number of actors that are left.
    public static int BeginFrame()
    {
        deedsLeft = MaxDeedsInFrame;
        for (int i = actors.Count - 1; i >= 0; --i)
            if ((Actor)actors[i] == null) actors.RemoveAt(i);
        return actors.Count;
    }

    private static int Below(int limit)
    {
        state = state * 1664525 + 1013904223;
        return (int)(state >> 8) % limit;
    }

    public static void Perhaps(Component caller, string callback, int percent)
    {
        heard[callback] = true;
        // Deeds within deeds are where the faults are.
        if (!isOn || nesting == MaxNesting || deedsLeft == 0 || Below(100) >= percent + 10 * nesting) return;
        --deedsLeft;
        ++nesting;
        do
        {
            GameObject target = PickGameObject(caller);
            if (target) Do(caller, target);
        } while (Below(3) == 0);
        --nesting;
    }

    // Mostly the caller's own game object, or a relative.
    private static GameObject PickGameObject(Component caller)
    {
        if ((caller == null || Below(4) == 0) && actors.Count > 0) caller = (Actor)actors[Below(actors.Count)];
        if (caller == null || caller.gameObject == null) return null;
        Transform picked = caller.transform;
        if (picked == null || Below(2) == 0) return caller.gameObject;
        if (picked.childCount > 0 && Below(2) == 0) return picked.GetChild(Below(picked.childCount)).gameObject;
        return (picked.parent ? picked.parent : picked).gameObject;
    }

    private static Component PickComponent(Component caller, GameObject target)
    {
        Component[] components = target.GetComponents(typeof(Component));
        return components.Length == 0 || Below(3) == 0 ? caller : components[Below(components.Length)];
    }

    private static void Do(Component caller, GameObject target)
    {
        switch (Below(21))
        {
            case 0: Object.DestroyImmediate(target); break;
            case 1: case 2: Object.DestroyImmediate(PickComponent(caller, target)); break;
            case 3: Object.Destroy(Below(3) == 0 ? (Object)target : PickComponent(caller, target)); break;
            case 4: case 5: target.AddComponent(componentNames[Below(componentNames.Length)]); break;
            case 6: target.active = !target.active; break;
            case 7: target.active = false; if (target) target.active = true; break;
            case 8: case 9: Toggle(PickComponent(caller, target)); break;
            case 10: Component toggled = PickComponent(caller, target); Toggle(toggled); Toggle(toggled); break;
            case 11: if (actors.Count < MaxActors) Clone(Below(2) == 0 ? (Object)target : PickComponent(caller, target)); break;
            case 12: case 13: Reparent(target, PickGameObject(null)); break;
            case 14: if (target.transform) target.BroadcastMessage("OnMessage"); break;
            case 15: if (target.camera && nesting < 3) target.camera.Render(); break;
            case 16: if (target.renderer) Repaint(target.renderer); break;
            case 17: if (target.animation) Animate(target.animation); break;
            case 18: if (Below(4) == 0) Object.DontDestroyOnLoad(target); break;
            case 19: if (Below(8) == 0) LoadLevel(); break;
            case 20: if (Below(8) == 0) DestroyEngineMaterials(); break;
        }
    }

    private static void Toggle(Component component)
    {
        if (component == null) return;
        if (component is Behaviour) ((Behaviour)component).enabled ^= true;
        if (component is Renderer) ((Renderer)component).enabled ^= true;
    }

    private static void Clone(Object source)
    {
        if (source) Object.Instantiate(source);
    }

    private static void Reparent(GameObject child, GameObject parent)
    {
        if (child.transform == null) return;
        if (Below(8) == 0) child.transform.DetachChildren();
        child.transform.parent = parent ? parent.transform : null;
    }

    private static void Repaint(Renderer renderer)
    {
        Material material = renderer.sharedMaterial;
        if (material == null || material.name != "Painted") renderer.sharedMaterial = new Material(Painter.ShaderText);
        else if (Below(8) == 0) Shader.ClearAll();
        else Object.DestroyImmediate(Below(2) == 0 && material.shader.name == "Painted" ? (Object)material.shader : material);
    }

    private static void DestroyEngineMaterials()
    {
        foreach (Material material in Object.FindObjectsOfTypeAll(typeof(Material)))
            if (material && material.hideFlags == HideFlags.EngineOwned) Object.DestroyImmediate(material);
    }

    // Plays a clip that moves a child and has an event.
    public static void Animate(Animation animation)
    {
        var clip = new AnimationClip();
        clip.SetCurve("Hat", typeof(Transform), "localPosition.y", AnimationCurve.Linear(0, 0, 0.2f, 1));
        clip.AddEvent(new AnimationEvent { time = 0.05f, functionName = "OnAnimationEvent" });
        animation.wrapMode = WrapMode.Loop;
        animation.AddClip(clip, "nod");
        animation.Play("nod");
    }

    private static void LoadLevel()
    {
        if (actors.Count < MaxActors && Below(2) == 0) Application.LoadLevelAdditive("Annex");
        else Application.LoadLevel("Arena");
    }
}
