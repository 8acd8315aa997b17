using OrvelEngine;

// Numbers as reports show them.
static class Figures {
    public static string Round(float value) => value.ToString("0.###");
    public static string Round(Vector3 v) => "(" + Round(v.x) + ", " + Round(v.y) + ", " + Round(v.z) + ")";
}
