using OrvelEngine;

static class GeometryTest {
    public static void BoundsKeepTheirOtherCorner() {
        var box = new Bounds(Vector3.zero, new Vector3(2, 4, 6));
        Check.Equal(new Vector3(1, 2, 3), box.extents, "the extents");
        Check.Equal(new Vector3(-1, -2, -3), box.min, "min");
        box.min = Vector3.zero;
        Check.Equal(new Vector3(0.5f, 1, 1.5f), box.center, "the centre after min = 0");
        Check.Equal(new Vector3(0.5f, 1, 1.5f), box.extents, "the extents after min = 0");

        var unit = new Bounds(Vector3.zero, Vector3.one);
        unit.GrowToInclude(new Vector3(3, 0, 0));
        Check.Equal(new Vector3(-0.5f, -0.5f, -0.5f), unit.min, "min after growing");
        Check.Equal(new Vector3(3, 0.5f, 0.5f), unit.max, "max after growing");
        unit.Inflate(2);
        Check.Equal(new Vector3(2.75f, 1.5f, 1.5f), unit.extents, "the extents after inflating");
    }

    public static void TouchingBoundsOverlap() {
        var unit = new Bounds(Vector3.zero, Vector3.one);
        Check.True(unit.Overlaps(new Bounds(Vector3.axisX, Vector3.one)), "a box beside it");
        Check.False(unit.Overlaps(new Bounds(new Vector3(1.001f, 0, 0), Vector3.one)),
                    "a box a little apart");
    }

    public static void RaysHaveADirectionOfLengthOne() {
        Check.Equal(Vector3.axisZ, new Ray(Vector3.zero, new Vector3(0, 0, 5)).direction, "the direction");
        Check.Equal(Vector3.zero, new Ray(Vector3.zero, new Vector3(0, 0, 0.000001f)).direction,
                    "that of next to nothing");
        Check.Equal(new Vector3(1, 2, 0), new Ray(Vector3.axisX, Vector3.axisY).PointAt(2), "two along");
    }

    // A normal of any length gives the plane through the point.
    public static void PlanesPassThroughTheirPoints() {
        foreach (float length in new[] { 1f, 2f, 0.5f }) {
            var plane = new Plane(new Vector3(0, length, 0), new Vector3(0, 3, 0));
            Check.Equal(Vector3.axisY, plane.normal, "the normal");
            Check.Equal(0f, plane.SignedDistance(new Vector3(7, 3, 7)), "the distance of a point on it");
            Check.False(plane.IsOnPositiveSide(new Vector3(0, 3, 0)),
                        "a point on it is on its positive side");
            Check.False(plane.AreOnSameSide(new Vector3(0, 3, 0), new Vector3(0, 4, 0)),
                        "a point on it is beside one above");
            Check.True(plane.AreOnSameSide(new Vector3(0, 1, 0), new Vector3(0, 2, 0)),
                       "two below are on the same side");
        }
        var ground = new Plane(Vector3.zero, Vector3.axisZ, Vector3.axisX);
        Check.Equal(Vector3.axisY, ground.normal, "the normal of three points");
        Check.Equal(0f, ground.distance, "the distance of three points");
    }

    public static void RaysMeetPlanesInFront() {
        var ground = new Plane(Vector3.axisY, 0f);
        var above = new Vector3(0, 5, 0);
        float enter;
        Check.True(ground.Raycast(new Ray(above, Vector3.negativeAxisY), out enter), "downwards");
        Check.Equal(5f, enter, "how far down");
        Check.False(ground.Raycast(new Ray(above, Vector3.axisY), out enter), "upwards");
        Check.Equal(-5f, enter, "how far up");
        Check.False(ground.Raycast(new Ray(above, Vector3.axisX), out enter), "along");
        Check.Equal(0f, enter, "how far along");
    }
}
