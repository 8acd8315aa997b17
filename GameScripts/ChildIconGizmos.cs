using OrvelEngine;

/// <summary>Draws an icon at each child's position.</summary>
public class ChildIconGizmos : MonoBehaviour {
    private void Start() { LogMessage("Places: " + transform.childCount); }

    private void OnDrawGizmos() {
        if (!enabled)
            return;
        foreach (Transform child in transform)
            Gizmos.DrawIcon(child.position, "Place.png");
    }
}
