using OrvelEngine;

// Belongs to its level.
public class Settler : MonoBehaviour
{
    private void Awake() { Debug.Log("# " + name + " is there"); }
}
