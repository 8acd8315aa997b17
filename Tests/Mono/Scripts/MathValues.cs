using OrvelEngine;

/// Values that the engine computes for scripts.
public static class MathValues {
    static string Tell() {
        Vector3 down = Quaternion.Euler(90, 0, 0) * new Vector3(0, 0, 1);
        Matrix4x4 view = Matrix4x4.Perspective(90, 1, 1, 3);
        float distance;
        bool isHit = new Bounds(Vector3.zero, new Vector3(1, 1, 1)).IntersectRay(
            new Ray(new Vector3(-5, 0, 0), new Vector3(1, 0, 0)), out distance);
        Vector3 turned = Vector3.Slerp(new Vector3(2, 0, 0), new Vector3(0, 4, 0), 0.5f);
        return string.Join(" ", Mathf.PerlinNoise(2, 3).ToString("0.000000"), Mathf.Round(down.y), down.z.ToString("0.000"),
                           Mathf.Round(Quaternion.Euler(0, -90, 0).eulerDegrees.y), view[2, 2], view[2, 3], view[3, 2],
                           isHit, distance, turned.x.ToString("0.0000"), view.inverse.isIdentity,
                           (view * view.inverse).isIdentity, Mathf.ClosestPowerOfTwo(96), Mathf.ClosestPowerOfTwo(95),
                           Mathf.ClosestPowerOfTwo(-1));
    }
}
