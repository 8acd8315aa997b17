using OrvelEngine;

// Logs what it finds around it at the start and at the end of its life.
public class Member : MonoBehaviour
{
    public static bool logsEnd;

    private void Awake()
    {
        string light = FindComponentInHierarchy(typeof(Light)) ? " with a light" : "";
        Debug.Log("# " + name + " wakes" + light + (GameObject.FindWithTag("Player") ? "" : " without a player"));
        if (name == "Coin") DestroyImmediate(gameObject);
    }

    private void OnCollisionEnter(Collision collision) { Debug.Log("# " + name + " collides"); }

    private void OnDisable()
    {
        if (logsEnd) Debug.Log("# " + name + " ends at " + transform.position.x);
    }
}
