using System.Collections;
using OrvelEngine;

// A scene of shapes, lights, halos and a projector, seen by four cameras. The same seed gives the same scene and changes.
public class Troupe
{
    private const int ActorCount = 22;
    private const int HiddenLayer = 9;
    private static readonly string[] shaders = {
        "Normal-Diffuse", "Normal-VertexLit", "Alpha-Diffuse", "Illumin-Diffuse", "Reflect-Diffuse", "Decal", "Particle Add"
    };

    private readonly System.Random random;
    private readonly Material[] materials = new Material[shaders.Length];
    private readonly Texture2D[] textures = new Texture2D[3];
    private readonly ArrayList actors = new ArrayList();
    private readonly ArrayList cameras = new ArrayList();
    private readonly Material beam =
        new Material("Shader \"Beam\" { SubShader { Pass { ZWrite Off Blend One One Color (0.3, 0.2, 0.1) } } }");
    private GameObject stage = new GameObject("Stage");

    public Troupe(int seed)
    {
        random = new System.Random(seed);
        RenderSettings.ambientLight = PickColor();
        RenderSettings.fog = Perhaps(50);
        RenderSettings.fogDensity = 0.05f;
        RenderSettings.fogColor = PickColor();
        RenderSettings.skybox = new Material("Shader \"Sky\" { SubShader { Pass { Color (0.1, 0.2, 0.4) } } }");
        for (int i = 0; i < textures.Length; ++i) textures[i] = MakeTexture();
        for (int i = 0; i < materials.Length; ++i)
        {
            materials[i] = new Material(Shader.Find(shaders[i]));
            materials[i].color = PickColor();
            materials[i].mainTexture = textures[i % textures.Length];
        }
        for (int i = 0; i < 4; ++i) AddCamera(i);
        for (int i = 0; i < ActorCount; ++i) AddActor();
    }

    private int Below(int limit) { return random.Next(limit); }
    private bool Perhaps(int percent) { return Below(100) < percent; }
    private float Between(float low, float high) { return low + (high - low) * (float)random.NextDouble(); }
    private Vector3 PickPlace() { return new Vector3(Between(-4, 4), Between(-4, 4), Between(-4, 4)); }
    private Quaternion PickRotation() { return Quaternion.Euler(Between(0, 360), Between(0, 360), Between(0, 360)); }
    // Also colours beyond what the device can show.
    private Color PickColor() { return new Color(Between(0, 1.3f), Between(0, 1.3f), Between(0, 1.3f), Between(0.3f, 1)); }
    private GameObject PickActor() { return (GameObject)actors[Below(actors.Count)]; }
    private Material PickMaterial() { return materials[Below(materials.Length)]; }

    private Texture2D MakeTexture()
    {
        var texture = new Texture2D(4, 4, TextureFormat.ARGB32, false);
        for (int i = 0; i < 16; ++i) texture.SetPixel(i % 4, i / 4, PickColor());
        texture.Apply();
        return texture;
    }

    // Each has a quarter of the screen, less a border that belongs to no camera.
    private void AddCamera(int index)
    {
        var camera = (Camera)new GameObject("camera " + index).AddComponent(typeof(Camera));
        camera.rect = new Rect(index % 2 * 0.5f, index / 2 * 0.5f, 0.45f, 0.45f);
        camera.transform.parent = stage.transform;
        cameras.Add(camera);
        ChangeCamera(camera);
    }

    private void AddActor()
    {
        int kind = Below(8);
        GameObject actor;
        if (kind < 5)
        {
            actor = GameObject.CreatePrimitive((PrimitiveType)(kind % 4));
            actor.renderer.sharedMaterial = PickMaterial();
        }
        else
        {
            actor = new GameObject("glow");
            if (kind == 5) actor.AddComponent("Halo");
            else if (kind == 6) ((Projector)actor.AddComponent(typeof(Projector))).material = beam;
            else actor.AddComponent(typeof(Light));
        }
        actor.transform.position = PickPlace();
        actor.transform.rotation = PickRotation();
        actor.transform.parent = actors.Count > 0 && Perhaps(50) ? PickActor().transform : stage.transform;
        actors.Add(actor);
    }

    public void Change()
    {
        GameObject actor = PickActor();
        switch (Below(8))
        {
            case 0: case 1: Move(actor.transform); break;
            case 2: Reparent(actor.transform, PickActor().transform); break;
            case 3: actor.active = !actor.active; break;
            case 4: actor.layer = actor.layer == 0 ? HiddenLayer : 0; break;
            case 5: if (actor.renderer) ChangeRenderer(actor.renderer); else if (actor.light) ChangeLight(actor.light); break;
            case 6: ChangeMaterial(PickMaterial()); break;
            case 7: ChangeCamera((Camera)cameras[Below(cameras.Count)]); break;
        }
    }

    private void Move(Transform actor)
    {
        switch (Below(3))
        {
            case 0: actor.localPosition = PickPlace(); break;
            case 1: actor.localRotation = PickRotation(); break;
            case 2: actor.localScale = new Vector3(Between(0.3f, 2), Between(0.3f, 2), Between(0.3f, 2) * (Perhaps(20) ? -1 : 1)); break;
        }
    }

    private void Reparent(Transform actor, Transform parent)
    {
        for (Transform level = parent; level; level = level.parent)
            if (level == actor) return;
        actor.parent = Perhaps(30) ? stage.transform : parent;
    }

    private void ChangeRenderer(Renderer renderer)
    {
        var filter = (MeshFilter)renderer.GetComponent(typeof(MeshFilter));
        switch (Below(6))
        {
            case 0: renderer.enabled = !renderer.enabled; break;
            case 1: renderer.sharedMaterial = PickMaterial(); break;
            case 2: renderer.material.color = PickColor(); break;
            case 3:
                var other = (MeshFilter)PickActor().GetComponent(typeof(MeshFilter));
                if (other) filter.sharedMesh = other.sharedMesh;
                break;
            case 4:
                Vector3[] vertices = filter.mesh.vertices;
                for (int i = 0; i < vertices.Length; ++i) vertices[i] *= 1.1f;
                filter.mesh.vertices = vertices;
                filter.mesh.RecalculateBounds();
                break;
            // The second one is drawn over the first.
            case 5: renderer.sharedMaterials = new[] { renderer.sharedMaterial, PickMaterial() }; break;
        }
    }

    private void ChangeLight(Light light)
    {
        switch (Below(5))
        {
            case 0: light.enabled = !light.enabled; break;
            case 1: light.type = (LightType)Below(3); break;
            case 2: light.range = Between(1, 10); break;
            case 3: light.color = PickColor(); light.intensity = Between(0.2f, 2); break;
            case 4: light.cullingMask = Perhaps(50) ? -1 : 1 << HiddenLayer; break;
        }
    }

    private void ChangeMaterial(Material material)
    {
        switch (Below(7))
        {
            case 0: material.color = PickColor(); break;
            case 1: material.shader = Shader.Find(shaders[Below(shaders.Length)]); break;
            case 2: material.mainTexture = textures[Below(textures.Length)]; break;
            case 3: material.mainTextureScale = new Vector2(Between(0.5f, 3), Between(0.5f, 3)); break;
            case 4: material.mainTextureOffset = new Vector2(Between(0, 1), Between(0, 1)); break;
            case 5: material.Lerp(PickMaterial(), PickMaterial(), Between(0, 1)); break;
            case 6: material.CopyPropertiesFromMaterial(PickMaterial()); break;
        }
    }

    private void ChangeCamera(Camera camera)
    {
        camera.transform.position = new Vector3(Between(-8, 8), Between(-4, 8), Between(-12, -8));
        camera.transform.LookAt(Vector3.zero);
        camera.orthographic = Perhaps(30);
        camera.orthographicSize = Between(3, 6);
        camera.fieldOfView = Between(30, 70);
        camera.nearClipPlane = Perhaps(20) ? 9 : 0.3f;
        camera.cullingMask = Perhaps(30) ? ~(1 << HiddenLayer) : -1;
        camera.clearFlags = Perhaps(50) ? CameraClearFlags.SolidColor : CameraClearFlags.Skybox;
        camera.backgroundColor = PickColor();
    }

    // The copy shares neither game objects nor materials with the scene, so it knows nothing of what happened to them.
    public void ReplaceByCopy()
    {
        var copy = (GameObject)Object.Instantiate(stage, stage.transform.position, stage.transform.rotation);
        CompleteCopy(stage.transform, copy.transform, new Hashtable());
        Object.DestroyImmediate(stage);
        stage = copy;
    }

    private static void CompleteCopy(Transform from, Transform to, Hashtable materials)
    {
        if (from.renderer)
        {
            Material[] copies = from.renderer.sharedMaterials;
            for (int i = 0; i < copies.Length; ++i)
            {
                if (!materials.Contains(copies[i])) materials[copies[i]] = Object.Instantiate(copies[i]);
                copies[i] = (Material)materials[copies[i]];
            }
            to.renderer.sharedMaterials = copies;
        }
        for (int i = 0; i < from.childCount; ++i) CompleteCopy(from.GetChild(i), to.GetChild(i), materials);
        // Copies are active, whatever their original was.
        to.gameObject.active = from.gameObject.active;
    }
}
