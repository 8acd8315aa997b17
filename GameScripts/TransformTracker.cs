using OrvelEngine;

/// <summary>Follows another transform without being its child.</summary>
public class TransformTracker : MonoBehaviour {
    public Transform followed;
    /// <summary>Whether it also faces the same way.</summary>
    public bool copyFacing;

    private Transform ownTransform;

    private void Start() { ownTransform = transform; }

    private void LateUpdate() {
        ownTransform.position = followed.position;
        if (copyFacing)
            ownTransform.worldAxisZ = followed.worldAxisZ;
    }
}
