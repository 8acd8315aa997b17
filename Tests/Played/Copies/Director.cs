using System.Collections;
using OrvelEngine;

// Builds random hierarchies, clones them and keeps some of them over a level change, and compares what comes out with
// what went in. The seed is the tilt along x.
public class Director : MonoBehaviour
{
    private const int Rounds = 6;
    private const int TreesInRound = 5;
    private const int ClonesInRound = 12;
    private const int KeptInRound = 4;

    private static readonly string[] componentNames = {
        "Scout", "Scout", "Guard", "Guard", "MeshFilter", "MeshRenderer", "SkinnedMeshRenderer", "LineRenderer",
        "TrailRenderer", "TextMesh", "GUIText", "GUITexture", "Light", "LensFlare", "Projector", "Skybox", "Camera",
        "BoxCollider", "MeshCollider", "Rigidbody", "FixedJoint", "HingeJoint", "ConstantForce", "AudioSource",
        "Animation", "NetworkView"
    };

    private Filler filler;
    private Shelf shelf;
    // Game objects of the scene, components and assets.
    private readonly ArrayList made = new ArrayList();
    private readonly ArrayList kept = new ArrayList();
    private int cloneCount, keptCount;

    private IEnumerator Start()
    {
        DontDestroyOnLoad(gameObject);
        filler = new Filler(Mathf.RoundAsInt(iPhoneInput.acceleration.x));
        yield return StartCoroutine(EnterLevel(1));
        for (int round = 0; round < Rounds; ++round)
        {
            Build();
            for (int i = 0; i < ClonesInRound; ++i) Clone((Object)filler.Pick(made));
            foreach (GameObject prefab in shelf.prefabs) Clone(prefab);
            yield return StartCoroutine(ChangeLevel());
        }
        Debug.Log("# " + cloneCount + " clones, " + keptCount + " kept");
        Application.Quit();
    }

    private IEnumerator EnterLevel(int level)
    {
        Application.LoadLevel(level);
        yield return null;
        yield return null;
        shelf = (Shelf)FindObjectOfType(typeof(Shelf));
    }

    private void Build()
    {
        made.Clear();
        filler.Clear();
        foreach (Object asset in shelf.assets) filler.Offer(asset);
        foreach (GameObject prefab in shelf.prefabs) Offer(prefab);
        foreach (Object asset in MakeAssets()) made.Add(asset);
        for (int i = 0; i < TreesInRound; ++i) AddGameObject(null);
        foreach (Object each in made) filler.Offer(each);
        foreach (Object each in made)
        {
            if (each is Member || each is Recipe) filler.FillFields(each);
            else if (each is Component) filler.FillReferences((Component)each);
        }
    }

    private static Object[] MakeAssets()
    {
        var mesh = new Mesh { vertices = new[] { Vector3.zero, Vector3.axisX, Vector3.axisY }, triangles = new[] { 0, 1, 2 } };
        var clip = new AnimationClip();
        clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 0, 1, 0));
        return new Object[] {
            new Material("Shader \"Made\" { Properties { _MainTex (\"\", 2D) = \"\" {} } SubShader { Pass { } } }"),
            new Texture2D(2, 2), new RenderTexture(4, 4, 0), mesh, clip, new PhysicMaterial(),
            ScriptableObject.CreateInstance("Recipe"), ScriptableObject.CreateInstance("Recipe")
        };
    }

    private void AddGameObject(Transform parent)
    {
        var added = new GameObject("Object " + made.Count);
        added.transform.parent = parent;
        made.Add(added);
        for (int i = filler.Below(6); i > 0; --i)
        {
            var name = (string)filler.Pick(componentNames);
            // A game object has one renderer.
            if (!(added.renderer && name.EndsWith("Renderer"))) added.AddComponent(name);
        }
        if (added.rigidbody) added.rigidbody.isKinematic = true;
        if (added.camera) added.camera.enabled = false;
        foreach (Component component in added.GetComponents(typeof(Component))) made.Add(component);
        while (filler.Below(5) < 2) AddGameObject(added.transform);
        added.active = !filler.OneIn(5);
    }

    private void Offer(GameObject prefab)
    {
        filler.Offer(prefab);
        foreach (Component component in prefab.GetComponents(typeof(Component))) filler.Offer(component);
    }

    private void Clone(Object source)
    {
        var original = new Snapshot(source, false);
        Object clone = Instantiate(source);
        var copy = new Snapshot(clone, false);
        Report("clone of " + source, original.Compare(copy, reference => {
            int index = original.members.IndexOf(reference);
            return index < 0 ? reference : (Object)copy.members[index];
        }));
        ++cloneCount;
        made.Add(clone);
    }

    private IEnumerator ChangeLevel()
    {
        for (int i = 0; i < KeptInRound; ++i)
        {
            var keepsake = (Object)filler.Pick(made);
            DontDestroyOnLoad(keepsake);
            kept.Add(keepsake);
        }
        var before = new ArrayList();
        // Game objects and components that are neither kept nor in a prefab go with the scene.
        var survivors = new ArrayList();
        foreach (GameObject prefab in shelf.prefabs) survivors.AddRange(new Snapshot(prefab, false).members);
        foreach (Object keepsake in kept)
        {
            var snapshot = new Snapshot(keepsake, true);
            before.Add(snapshot);
            survivors.AddRange(snapshot.members);
        }
        yield return StartCoroutine(EnterLevel(Application.loadedLevel == 1 ? 2 : 1));
        for (int i = 0; i < kept.Count; ++i)
        {
            Report("kept " + kept[i], ((Snapshot)before[i]).Compare(new Snapshot((Object)kept[i], true), reference => {
                bool isAsset = !(reference is GameObject || reference is Component);
                return isAsset || survivors.Contains(reference) ? reference : null;
            }));
            ++keptCount;
        }
    }

    private static void Report(string what, string difference)
    {
        if (difference != "") Debug.Log("# " + what + difference);
    }
}
