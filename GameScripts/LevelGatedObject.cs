using OrvelEngine;

/// <summary>For what a level only needs when it has not been added to the first one.</summary>
public class LevelGatedObject : MonoBehaviour {
    private void Start() {
        if (Application.loadedLevel == 0)
            Destroy(gameObject);
    }
}
