using System.Collections;
using OrvelEngine;

// Plays the same level again and again. It logs what its scripts find, which is to be the same each time.
public class Performer : MonoBehaviour
{
    private const int Performances = 3;

    private static int performance;
    private static GameObject runner;

    public Material paper;

    private string report;
    private RenderTexture portrait;

    private void Awake()
    {
        report = FindObjectsOfType(typeof(Performer)).Length + " found after " + Time.timeSinceLevelLoad + " s";
        Application.GarbageCollectUnusedAssets();
        var eye = (Camera)new GameObject("Eye").AddComponent(typeof(Camera));
        eye.transform.position = new Vector3(0, 50, 0);
        eye.backgroundColor = Color.green;
        eye.targetTexture = portrait = new RenderTexture(4, 4, 0);
        eye.Render();
        Destroy(eye.gameObject);
        if (!runner) Engage();
    }

    private static MeshFilter Shape { get { return (MeshFilter)runner.GetComponent(typeof(MeshFilter)); } }

    // What the first performance sets up lasts.
    private static void Engage()
    {
        Shader.SetGlobalTexture("_Backdrop", (Texture)Resources.Load("Backdrop"));
        runner = new GameObject("Runner", typeof(Animation), typeof(MeshFilter));
        foreach (string name in new[] { "stand", "run" })
        {
            var clip = new AnimationClip { name = name };
            clip.SetCurve("", typeof(Transform), "localPosition.x", AnimationCurve.Linear(0, 9, 1, 9));
            runner.animation.AddClip(clip, name);
        }
        runner.animation.wrapMode = WrapMode.Loop;
        runner.animation.clip = runner.animation["stand"].clip;
        runner.animation.Play("run");
        runner.AddComponent("MeshRenderer");
        Shape.sharedMesh = ((MeshFilter)GameObject.Find("Left").GetComponent(typeof(MeshFilter))).sharedMesh;
        DontDestroyOnLoad(runner);
    }

    private IEnumerator Start()
    {
        yield return null;
        yield return new WaitForEndOfFrame();
        report += ", poster " + Read(Screen.width / 4) + ", backdrop " + Read(Screen.width * 3 / 4);
        RenderTexture.active = portrait;
        report += ", portrait " + Read(0);
        RenderTexture.active = null;
        Debug.Log("# " + report + ", runs " + runner.animation.IsPlaying("run") + ", is as wide as "
            + runner.renderer.bounds.size.x);
        if (++performance == Performances) StartCoroutine(AddBooths());
        else Application.LoadLevel("Level");
    }

    // Each is taken down before the next comes, the first together with its picture.
    private static IEnumerator AddBooths()
    {
        int textures = FindObjectsOfTypeAll(typeof(Texture2D)).Length;
        for (int i = 0; i < 3; ++i)
        {
            Application.LoadLevelAdditive("Booth");
            yield return null;
            yield return null;
            GameObject booth = GameObject.Find("Booth");
            Texture picture = booth.renderer.sharedMaterial.mainTexture;
            Debug.Log("# booth with " + (picture ? picture.name : "no picture") + ", "
                + (FindObjectsOfTypeAll(typeof(Texture2D)).Length - textures) + " texture more");
            if (i == 0) Destroy(picture);
            Destroy(booth);
            yield return null;
            Application.GarbageCollectUnusedAssets();
        }
    }

    private static Color Read(int x)
    {
        var pixel = new Texture2D(1, 1, TextureFormat.ARGB32, false);
        pixel.ReadPixels(new Rect(x, 0, 1, 1), 0, 0, false);
        return pixel.GetPixel(0, 0);
    }

    // Frees the memory of large assets, as games do when a level ends.
    private void OnDisable()
    {
        Destroy(paper.mainTexture);
        Destroy(Shape.sharedMesh);
        // Due in the next performance, which has a shader of its own.
        Destroy(Shader.Find("Cloth"), 0.001f);
    }
}
