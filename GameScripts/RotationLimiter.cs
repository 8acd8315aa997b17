using OrvelEngine;

/// <summary>Limits the rotation about one of the parent's axes, in degrees relative to the initial rotation.</summary>
public class RotationLimiter : MonoBehaviour {
    public LimitAxis limitedAxis;
    public float minAngle;
    public float maxAngle;

    private Transform ownTransform;
    private Vector3 axisVector;
    private Quaternion minRotation;
    private Quaternion maxRotation;
    private float allowedSpan;

    private void Start() {
        ownTransform = transform;
        axisVector[(int)limitedAxis] = 1;
        Quaternion start = ownTransform.localRotation;
        minRotation = start * Quaternion.AngleAxis(minAngle, axisVector);
        maxRotation = start * Quaternion.AngleAxis(maxAngle, axisVector);
        allowedSpan = maxAngle - minAngle;
    }

    private void LateUpdate() {
        int axis = (int)limitedAxis;
        Vector3 angles = ownTransform.localEulerDegrees;
        Quaternion turned = Quaternion.AngleAxis(angles[axis], axisVector);
        float fromMin = Quaternion.Angle(turned, minRotation);
        float fromMax = Quaternion.Angle(turned, maxRotation);
        if (fromMin <= allowedSpan && fromMax <= allowedSpan)
            return;
        Quaternion nearest = fromMax < fromMin ? maxRotation : minRotation;
        angles[axis] = nearest.eulerDegrees[axis];
        ownTransform.localEulerDegrees = angles;
    }
}
