using System;
using OrvelEngine;

// Base of the scripts that compare results with expected values. Only differences and the end are logged.
public abstract class Checks : MonoBehaviour
{
    private const float Tolerance = 1e-3f;

    protected static bool AreClose(object a, object b)
    {
        if (a is float && b is float) return Math.Abs((float)a - (float)b) < Tolerance;
        if (a is Vector3 && b is Vector3) return Vector3.Distance((Vector3)a, (Vector3)b) < Tolerance;
        if (a is Quaternion && b is Quaternion) return Math.Abs(Quaternion.Dot((Quaternion)a, (Quaternion)b)) > 0.99999f;
        return Equals(a, b);
    }

    protected static void Expect(string what, object actual, object expected)
    {
        if (!AreClose(actual, expected)) Debug.Log("# wrong: " + what + " is " + actual + ", not " + expected);
    }

    protected void Finish() { Debug.Log("# finished: " + name); }
}
