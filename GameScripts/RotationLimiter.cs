using OrvelEngine;

/// <summary>Limits the rotation about one of the parent's axes, in degrees relative to the initial rotation.</summary>
public class RotationLimiter : MonoBehaviour {
    private const float FullTurn = 360;

    public LimitAxis limitedAxis;
    public float minAngle;
    public float maxAngle;

    private Transform ownTransform;
    // The limits at the start apply from then on.
    private int axis;
    private float lowest;
    private float span;

    private void Start() {
        ownTransform = transform;
        axis = (int)limitedAxis;
        lowest = ownTransform.localEulerDegrees[axis] + minAngle;
        span = maxAngle - minAngle;
    }

    private void LateUpdate() {
        Vector3 angles = ownTransform.localEulerDegrees;
        float turned = Mathf.Wrap(angles[axis] - lowest, FullTurn);
        if (turned <= span)
            return;
        bool isNearerToMax = turned - span < FullTurn - turned;
        angles[axis] = isNearerToMax ? lowest + span : lowest;
        ownTransform.localEulerDegrees = angles;
    }
}
