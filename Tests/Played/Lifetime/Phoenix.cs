using OrvelEngine;

// Replaces itself whenever it ends, also while the player quits.
public class Phoenix : MonoBehaviour
{
    private void Update() {}

    private void OnDisable() { new GameObject("Phoenix", typeof(Projector), typeof(Phoenix)); }
}
