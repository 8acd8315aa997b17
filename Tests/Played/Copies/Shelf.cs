using OrvelEngine;

// The assets and prefabs that a level brings. The shelf itself goes with its level.
public class Shelf : MonoBehaviour
{
    public Object[] assets;
    public GameObject[] prefabs;
}
