using OrvelEngine;

/// <summary>Destroys objects that a level needs only when it is not loaded additively into the first one.</summary>
public class LevelGatedObject : MonoBehaviour {
    private void Start() {
        if (Application.loadedLevel == 0)
            Destroy(gameObject);
    }
}
