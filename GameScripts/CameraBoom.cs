using OrvelEngine;

/// <summary>
/// Moves a camera along its line of sight, seen from where it was placed: to the wanted offset, and before anything
/// that stands between it and what it looks at. It moves forward at once and back gently.
/// </summary>
public class CameraBoom : MonoBehaviour {
    // The camera looks through these: what rays ignore, and the character.
    private const int SeenThrough = 1 << 2 | 1 << 8;

    public Transform lookTarget;
    /// <summary>The wanted offset in units; forward is positive.</summary>
    public float dolly;
    public float minDolly = -5;
    public float maxDolly = 5;
    public float dollySmoothTime = 1;
    /// <summary>Whether moves forward take their time too.</summary>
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
        float wantedDolly = Mathf.Clamp(GetFreeDolly(), minDolly, maxDolly);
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
        return Vector3.Distance(hit.point + boomTransform.worldAxisZ, parent.TransformPoint(restLocalPosition));
    }

    private Vector3 GetLocalPosition(float offset) =>
        restLocalPosition + boomTransform.parent.InverseTransformDirection(boomTransform.worldAxisZ * offset);
}
