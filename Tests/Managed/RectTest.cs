using OrvelEngine;

static class RectTest {
    public static void ContainsItsNearEdgesOnly() {
        var rect = new Rect(10, 20, 30, 40);
        Check.True(rect.Contains(new Vector2(10, 20)), "the corner");
        Check.True(rect.Contains(new Vector2(39.9f, 59.9f)), "almost the far corner");
        Check.False(rect.Contains(new Vector2(40, 20)) || rect.Contains(new Vector2(10, 60)),
                    "the far edges");
        Check.False(rect.Contains(new Vector2(9.99f, 30)), "left of it");
        Check.True(rect.Contains(new Vector3(10, 20, 1000)), "a point far away in depth");
        Rect swapped = Rect.FromMinMax(5, 5, 2, 2);
        Check.Equal(new Rect(5, 5, -3, -3), swapped, "from swapped corners");
        Check.False(swapped.Contains(new Vector2(4, 4)), "swapped corners contain a point");
    }

    public static void MovingAnEdgeKeepsTheOther() {
        var rect = new Rect(10, 20, 30, 40);
        rect.minX = 0;
        Check.Equal(new Rect(0, 20, 40, 40), rect, "after minX = 0");
        rect.maxX = 15;
        Check.Equal(new Rect(0, 20, 15, 40), rect, "after maxX = 15");
        rect.minY = 70;
        Check.Equal(new Rect(0, 70, 15, -10), rect, "after minY = 70");
    }

    public static void Compares() {
        Rect nan = new Rect(float.NaN, 0, 1, 1), same = nan;
        Check.True(new Rect(0, 0, 1, 1) == new Rect(0, 0, 1, 1), "equal by ==");
        Check.True(nan != same && !(nan == same) && nan.Equals(same), "a NaN differs by == only");
        Check.Equal(0, new Rect().GetHashCode(), "the hash of zero");
        Check.Equal(0x3F800000, new Rect(1, 0, 0, 0).GetHashCode(), "the hash of (1, 0, 0, 0)");
    }
}
