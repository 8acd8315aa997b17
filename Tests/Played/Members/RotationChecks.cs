using OrvelEngine;

// The mathematics that scripts get from native code.
public class RotationChecks : Checks
{
    private const float QuarterTurn = (float)System.Math.PI / 2;

    private void Start()
    {
        CheckQuaternions();
        CheckVectors();
        CheckMatrices();
        Finish();
    }

    private static void CheckQuaternions()
    {
        Quaternion right = Quaternion.AngleAxis(90, Vector3.axisY);
        Expect("Inverse", Quaternion.Inverse(right) * Vector3.axisX, Vector3.axisZ);
        Expect("AxisAngle", Quaternion.AxisAngle(Vector3.axisY, QuarterTurn), right);
        Expect("FromToRotation", Quaternion.FromToRotation(Vector3.axisZ, Vector3.axisX * 3), right);
        Expect("FromToRotation of opposites", Quaternion.FromToRotation(Vector3.axisY, -Vector3.axisY) * Vector3.axisY, -Vector3.axisY);
        Expect("LookRotation", Quaternion.LookRotation(Vector3.axisX), right);
        Expect("LookRotation's up", Quaternion.LookRotation(Vector3.axisX, Vector3.axisZ) * Vector3.axisY, Vector3.axisZ);
        Expect("EulerRadians", Quaternion.EulerRadians(0, QuarterTurn, 0), right);
        Expect("ToEulerRadians", Quaternion.FromEulerRadians(0.1f, 0.2f, 0.3f).ToEulerRadians(), new Vector3(0.1f, 0.2f, 0.3f));
        Expect("Slerp", Quaternion.Slerp(Quaternion.identity, right, 1 / 3f), Quaternion.Euler(0, 30, 0));
        Expect("Lerp", Quaternion.Lerp(Quaternion.identity, right, 0.5f), Quaternion.Euler(0, 45, 0));

        float angle;
        Vector3 axis;
        right.ToAngleAxis(out angle, out axis);
        Expect("ToAngleAxis", axis * angle, Vector3.axisY * 90);
        right.ToAxisAngleRadians(out axis, out angle);
        Expect("ToAxisAngleRadians", axis * angle, Vector3.axisY * QuarterTurn);
    }

    private static void CheckVectors()
    {
        Vector3 diagonal = new Vector3(1, 1, 0) / Mathf.Sqrt(2);
        Expect("RotateTowards", Vector3.RotateTowards(Vector3.axisX, Vector3.axisY * 5, QuarterTurn / 2, 1), diagonal * 2);
        Expect("Slerp", Vector3.Slerp(Vector3.axisX, Vector3.axisY * 3, 0.5f), diagonal * 2);
        Vector3 normal = Vector3.axisX * 2, tangent = new Vector3(1, 3, 0), binormal = Vector3.one;
        Vector3.OrthoNormalize(ref normal, ref tangent, ref binormal);
        Expect("OrthoNormalize", normal + 2 * tangent + 3 * binormal, new Vector3(1, 2, 3));
        Expect("SqrDistance", new Bounds(Vector3.zero, Vector3.one * 2).SqrDistance(new Vector3(4, 5, 0)), 25f);
    }

    private static void CheckMatrices()
    {
        Matrix4x4 matrix = Matrix4x4.TRS(new Vector3(1, 2, 3), Quaternion.Euler(0, 90, 0), Vector3.one * 2);
        Expect("TRS", matrix.TransformPoint(Vector3.axisZ), new Vector3(3, 2, 3));
        Expect("inverse", matrix.inverse.TransformPoint(new Vector3(3, 2, 3)), Vector3.axisZ);
        Expect("transposed", matrix.transposed.m31, 2f);
        Expect("Ortho", Matrix4x4.Ortho(0, 4, 0, 2, 1, 3).TransformPoint(new Vector3(4, 0, -2)), new Vector3(1, -1, 0));
        Expect("Perspective", Matrix4x4.Perspective(90, 2, 1, 3).TransformPoint(new Vector3(3, 3, -3)), new Vector3(0.5f, 1, 1));
    }
}
