using System;
using OrvelEngine;

static class MatrixTest {
    public static void ElementsStandColumnByColumn() {
        var m = new Matrix4x4();
        for (int i = 0; i < 16; ++i)
            m[i] = i;
        Check.Equal(9f, m[1, 2], "row 1, column 2");
        Check.Equal(9f, m.m12, "m12");
        Check.Equal(m.m11, m[5, 0], "row 5, column 0, which is element 5,");
        Check.Equal(new Vector4(1, 5, 9, 13), m.GetRow(1), "row 1");
        Check.Equal(new Vector4(4, 5, 6, 7), m.GetColumn(1), "column 1");
        m.SetRow(3, new Vector4(0, 0, 0, 1));
        m.SetColumn(0, new Vector4(2, 3, 4, 5));
        Check.Equal(new Vector4(5, 0, 0, 1), m.GetRow(3), "row 3 after setting it and column 0");
        Check.Throws<IndexOutOfRangeException>(() => m[0, 4].ToString(), "column 4");
        Check.Throws<IndexOutOfRangeException>(() => m[-1] = 1, "element -1");
    }

    public static void Products() {
        Matrix4x4 scale = Matrix4x4.Scaling(new Vector3(2, 3, 4)), move = Matrix4x4.identity;
        move.SetColumn(3, new Vector4(1, 2, 3, 1));
        Check.Equal(scale, scale * Matrix4x4.identity, "times the identity");
        var p = new Vector3(1, 1, 1);
        Check.Equal(new Vector3(3, 5, 7), (move * scale).TransformPoint(p), "scaled, then moved");
        Check.Equal(new Vector3(4, 9, 16), (scale * move).TransformPoint(p), "moved, then scaled");
        Check.Equal(new Vector3(2, 3, 4), (move * scale).TransformDirection(p), "a direction is not moved");
        Check.Equal(new Vector4(2, 3, 4, 0), scale * new Vector4(1, 1, 1, 0), "times a vector");
    }

    public static void PointsAreDividedByTheProjection() {
        Matrix4x4 projection = Matrix4x4.identity;
        projection.SetRow(3, new Vector4(0, 0, 2, 0));
        var p = new Vector3(4, 8, 2);
        Check.Equal(new Vector3(1, 2, 0.5f), projection.TransformPoint(p), "projected");
        Check.Equal(p, projection.TransformPointAffine(p), "not projected");
        projection.SetRow(3, Vector4.zero);
        Check.Equal(float.PositiveInfinity, projection.TransformPoint(p).x, "divided by 0");
    }
}
