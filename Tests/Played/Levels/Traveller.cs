using System.Collections;
using System.Collections.Generic;
using OrvelEngine;

// Goes from level to level with its friend, counting what is there in each.
public class Traveller : MonoBehaviour
{
    public GameObject friend;
    private static Traveller first;
    private readonly Dictionary<string, Page[]> album = new Dictionary<string, Page[]>();
    private int step;
    private readonly int[] firstCounts = new int[2];

    private struct Page
    {
        public Texture2D photo;
    }

    private void Awake()
    {
        // The first level brings another traveller each time.
        if (first != null)
        {
            Destroy(gameObject);
            return;
        }
        first = this;
        DontDestroyOnLoad(gameObject);
        album["home"] = new[] { new Page { photo = new Texture2D(1, 1) { name = "Photo" } } };
    }

    private void OnLevelWasLoaded(int level)
    {
        Debug.Log("# level " + level + " with " + friend.name + " and " + first.album["home"][0].photo.name);
        if (GameObject.Find("Guide")) Debug.Log("# the guide comes along after his dismissal");
    }

    private IEnumerator LeaveWithoutGuide()
    {
        var guide = new GameObject("Guide");
        DontDestroyOnLoad(guide);
        yield return new WaitForEndOfFrame();
        Destroy(guide);
        Application.LoadLevel(1);
    }

    // Tells by how many objects a level differs from what it had the first time.
    private void Count(int level)
    {
        int count = FindObjectsOfType(typeof(Object)).Length;
        foreach (Object found in FindObjectsOfType(typeof(Object)))
            if (found.GetType() == typeof(Object)) Debug.Log("# a search hands out the manager " + found.name);
        if (firstCounts[level] == 0) firstCounts[level] = count;
        Debug.Log("# level " + level + " +" + (count - firstCounts[level]));
    }

    private void Update()
    {
        ++step;
        if (step % 3 != 0) return;
        Count(Application.loadedLevel);
        switch (step / 3)
        {
            case 1: StartCoroutine(LeaveWithoutGuide()); break;
            case 2: Application.LoadLevel("First"); break;
            case 3: Application.LoadLevel(1); break;
            case 4: Application.LoadLevel(0); break;
            case 5: Application.LoadLevel(7); break;
            case 6: Application.LoadLevel("Nowhere"); break;
            case 7: Application.LoadLevelAdditive(2); break;
            case 8:
                // Its spring ends at the same point of the world in every level.
                Debug.Log("# the lantern " + (transform.Find("Lantern").position.y > -0.5f ? "hangs" : "falls"));
                // The stone that held it went with the first level.
                Debug.Log("# the anchor " + (transform.Find("Anchor").position.y > -0.5f ? "hangs" : "falls"));
                Application.Quit();
                break;
        }
    }
}
