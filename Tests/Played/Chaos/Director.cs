using System.Collections;
using OrvelEngine;

// Lets the actors loose for a while, clears up after them and counts what is left. The seed is the tilt along x.
public class Director : MonoBehaviour
{
    private const int WildFrames = 80;
    private const int MinActors = 15;

    public GameObject[] prefabs;

    public static void Fail(string what) { Debug.Log("# " + what); }

    // Without the objects that the engine creates for itself when it first needs them.
    private static ArrayList ListObjects()
    {
        var objects = new ArrayList();
        foreach (Object found in FindObjectsOfTypeAll(typeof(Object)))
            if ((found.hideFlags & HideFlags.Kept) == 0) objects.Add(found);
        return objects;
    }

    private IEnumerator Start()
    {
        DontDestroyOnLoad(gameObject);
        // What stays loaded after its first use, such as the default font, belongs to the count at the start.
        yield return StartCoroutine(Visit("Arena"));
        var label = (GUIText)new GameObject("Label").AddComponent(typeof(GUIText));
        label.text = label.font.name;
        yield return null;
        yield return StartCoroutine(Visit("Empty"));
        ArrayList atStart = ListObjects();

        Mischief.Seed(Mathf.RoundAsInt(iPhoneInput.acceleration.x));
        Mischief.isOn = true;
        Application.LoadLevel("Arena");
        for (int frame = 0; frame < WildFrames; ++frame)
        {
            if (Mischief.BeginFrame() < MinActors) Instantiate(prefabs[0]);
            yield return null;
        }

        Mischief.isOn = false;
        yield return null;
        foreach (GameObject left in FindObjectsOfTypeAll(typeof(GameObject)))
            if (left && left != gameObject && !IsPrefab(left)) DestroyImmediate(left);
        yield return StartCoroutine(Visit("Empty"));
        ArrayList atEnd = ListObjects();
        foreach (Object left in atEnd)
            if (!atStart.Contains(left)) Fail(left.GetType().Name + " " + left.name + " is left");
        Debug.Log("# " + Actor.enabledCount + " enabled, " + (atEnd.Count - atStart.Count) + " left");
        foreach (string callback in Mischief.HeardCallbacks) Debug.Log("heard " + callback + ";");

        // Quitting is a callback like any other.
        yield return StartCoroutine(Visit("Arena"));
        Mischief.BeginFrame();
        Mischief.isOn = true;
        Application.Quit();
    }

    private bool IsPrefab(GameObject candidate)
    {
        return candidate.transform && candidate.transform.root == prefabs[0].transform;
    }

    private static IEnumerator Visit(string level)
    {
        Application.LoadLevel(level);
        yield return null;
        yield return null;
    }
}
