using OrvelEngine;

/// <summary>Goes along with another transform, without being its child.</summary>
public class TransformTracker : MonoBehaviour {
    public Transform followed;
    /// <summary>Whether it looks where the other one does.</summary>
    public bool copyFacing;

    private Transform ownTransform;

    private void Start() { ownTransform = transform; }

    private void LateUpdate() {
        ownTransform.position = followed.position;
        if (copyFacing)
            ownTransform.worldAxisZ = followed.worldAxisZ;
    }
}
