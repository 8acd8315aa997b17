using OrvelEngine;

/// <summary>
/// Moves a camera along its line of sight: to the wanted offset from its initial position, or in front of whatever
/// hides its target. It moves forward at once and back smoothly.
/// </summary>
public class CameraBoom : MonoBehaviour {
    private const int IgnoreRaycastLayer = 2;
    private const int CharacterLayer = 8;
    private const int SeenThrough = 1 << IgnoreRaycastLayer | 1 << CharacterLayer;
    // Obstacles bring the camera no nearer to its target than this, in units.
    private const float NearestView = 1.8f;

    public Transform lookTarget;
    /// <summary>The wanted offset in units; forward is positive.</summary>
    public float dolly;
    public float minDolly = -5;
    public float maxDolly = 5;
    public float dollySmoothTime = 1;
    /// <summary>Whether forward moves are smoothed too.</summary>
    public bool smoothForward;

    private Transform boomTransform;
    private Vector3 restLocalPosition;
    private float currentDolly;
    private float dollyVelocity;

    private void Start() {
        boomTransform = transform;
        restLocalPosition = boomTransform.localPosition;
        currentDolly = dolly;
    }

    private void LateUpdate() {
        dolly = Mathf.Clamp(dolly, minDolly, maxDolly);
        // The initial position may drift away from the target. The camera then has a longer way past an obstacle.
        Vector3 rest = boomTransform.parent.TransformPoint(restLocalPosition);
        float limit = Mathf.Max(maxDolly, Vector3.Distance(lookTarget.position, rest) - NearestView);
        float wantedDolly = Mathf.Clamp(GetFreeDolly(), minDolly, limit);
        currentDolly = Mathf.Min(currentDolly, limit);
        if (!smoothForward && wantedDolly > currentDolly)
            currentDolly = wantedDolly;
        else
            currentDolly = Mathf.SpringFollow(currentDolly, wantedDolly, ref dollyVelocity, dollySmoothTime);
        boomTransform.localPosition = GetLocalPosition(currentDolly);
    }

    // The wanted offset, or the one that brings the camera a unit past what hides its target.
    private float GetFreeDolly() {
        Transform parent = boomTransform.parent;
        RaycastHit hit;
        if (!Physics.RaycastBetween(lookTarget.position, parent.TransformPoint(GetLocalPosition(dolly)), out hit,
                                    ~SeenThrough))
            return dolly;
        Vector3 forward = boomTransform.worldAxisZ;
        Vector3 way = hit.point + forward - parent.TransformPoint(restLocalPosition);
        return Vector3.Dot(way, forward) < 0 ? -way.length : way.length;
    }

    private Vector3 GetLocalPosition(float offset) =>
        restLocalPosition + boomTransform.parent.InverseTransformDirection(boomTransform.worldAxisZ * offset);
}
