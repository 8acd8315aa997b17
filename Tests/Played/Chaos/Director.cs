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
    private static int CountObjects()
    {
        int count = 0;
        foreach (Object found in FindObjectsOfTypeAll(typeof(Object)))
            if ((found.hideFlags & HideFlags.Kept) == 0) ++count;
        return count;
    }

    private IEnumerator Start()
    {
        DontDestroyOnLoad(gameObject);
        yield return StartCoroutine(Visit("Arena"));
        yield return StartCoroutine(Visit("Empty"));
        int countAtStart = CountObjects();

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
        Debug.Log("# " + Actor.enabledCount + " enabled, " + (CountObjects() - countAtStart) + " left");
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
