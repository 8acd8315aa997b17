using System;
using OrvelEngine;

static class VectorTest {
    const float NaN = float.NaN;

    // == is tolerant and never holds for a NaN; Equals is exact and finds a NaN equal to itself.
    public static void EqualityIsTolerantAndEqualsExact() {
        Vector3 a = new Vector3(1, 0, 0), near = new Vector3(1.000005f, 0, 0),
                far = new Vector3(1.00001f, 0, 0);
        Vector3 nan = new Vector3(NaN, 0, 0), same = nan;
        Check.True(a == near && !(a != near), "nearly equal vectors");
        Check.True(a != far && !(a == far), "vectors 0.00001 apart differ");
        Check.False(a.Equals(near), "Equals of nearly equal vectors");
        Check.False(nan == same || nan != same, "== or != with a NaN");
        Check.True(nan.Equals(same), "Equals with a NaN");
        Check.False(a.Equals("(1, 0, 0)") || a.Equals(null), "Equals of something else");

        Vector4 b = new Vector4(1, 2, 3, 4), near4 = new Vector4(1.000005f, 2, 3, 4),
                nan4 = new Vector4(0, 0, 0, NaN), same4 = nan4;
        Check.True(b == near4 && !b.Equals(near4), "nearly equal vectors of four");
        Check.True(nan4.Equals(same4) && !(nan4 == same4) && !(nan4 != same4), "a NaN among four");
        Check.True(new Vector2(1, 2) == new Vector2(1, 2.000005f), "nearly equal vectors of two");

        Check.Equal(new Vector3(0, 0, 0).GetHashCode(), new Vector3(-0f, -0f, 0).GetHashCode(),
                    "the hash of 0 and -0, which are equal,");
        Check.Equal(0x3F800000 ^ (0x3F800000 << 2) ^ (0x3F800000 >> 2), Vector3.one.GetHashCode(),
                    "the hash of (1, 1, 1)");
    }

    public static void LengthsAndDirections() {
        Check.Equal(Vector3.zero, Vector3.Normalize(new Vector3(0.000005f, 0, 0)),
                    "the direction of next to nothing");
        Check.Equal(Vector3.zero, Vector3.Normalize(new Vector3(NaN, 0, 0)), "the direction of a NaN");
        Check.Equal(new Vector3(0.6f, 0, 0.8f), Vector3.Normalize(new Vector3(3, 0, 4)),
                    "the direction of (3, 0, 4)");
        Check.Equal(Vector4.zero, Vector4.Normalize(new Vector4(0.000005f, 0)),
                    "the direction of next to nothing in four");
        Check.Equal(new Vector4(0, 0.6f, 0, 0.8f), Vector4.Normalize(new Vector4(0, 3, 0, 4)),
                    "the direction of (0, 3, 0, 4)");
        Check.Equal(5f, Vector3.Distance(new Vector3(1, 1, 1), new Vector3(4, 1, 5)), "a distance");
        Check.Equal(new Vector3(0, 0, 1), Vector3.Cross(Vector3.axisX, Vector3.axisY), "x cross y");

        Check.Near(90, Vector3.Angle(Vector3.zero, Vector3.axisX), "the angle to the zero vector");
        Check.Equal(0f, Vector3.Angle(Vector3.axisX, Vector3.axisX), "the angle to itself");
        Check.Near(180, Vector3.Angle(Vector3.axisX, Vector3.negativeAxisX), "the angle to the opposite");
    }

    public static void Projections() {
        var v = new Vector3(1, 2, 3);
        Check.Equal(Vector3.zero, Vector3.Project(v, Vector3.zero), "the share along nothing");
        Check.Equal(new Vector3(0, 0, 3), Vector3.Project(v, new Vector3(0, 0, 2)), "the share along z");
        Check.Equal(new Vector3(1, 2, 0), Vector3.RemoveProjection(Vector3.axisZ, v),
                    "what is left without z");
        Check.Equal(new Vector3(1, 1, 0), Vector3.Reflect(new Vector3(1, -1, 0), Vector3.axisY),
                    "thrown back by the floor");
        Check.Equal(NaN, Vector4.Project(new Vector4(1, 2, 3, 4), Vector4.zero).x,
                    "the share along nothing in four");
    }

    public static void LerpStaysWithinItsEnds() {
        Vector3 a = new Vector3(0.1f, 0.2f, 0.3f), b = new Vector3(7.7f, 8.8f, 9.9f);
        Check.Equal(b, Vector3.Lerp(a, b, 2), "beyond the end");
        Check.Equal(a, Vector3.Lerp(a, b, -1), "before the start");
        Check.Equal((Vector4)b, Vector4.Lerp(a, b, 2), "beyond the end in four");
    }

    public static void ConvertsBetweenSizes() {
        Check.Equal(new Vector3(1, 2, 0), (Vector3)new Vector2(1, 2), "two as three");
        Check.Equal(new Vector2(1, 2), (Vector2)new Vector3(1, 2, 3), "three as two");
        Check.Equal(new Vector4(1, 2, 3, 0), (Vector4)new Vector3(1, 2, 3), "three as four");
        Check.Equal(new Vector3(1, 2, 3), (Vector3)new Vector4(1, 2, 3, 4), "four as three");
    }

    public static void IndexesTheirComponents() {
        var two = new Vector2();
        var three = new Vector3();
        var four = new Vector4();
        for (int i = 0; i < 4; ++i) {
            if (i < 2) two[i] = i + 1;
            if (i < 3) three[i] = i + 1;
            four[i] = i + 1;
        }
        Check.Equal(new Vector2(1, 2), two, "two");
        Check.Equal(new Vector3(1, 2, 3), three, "three");
        Check.Equal(new Vector4(1, 2, 3, 4), four, "four");
        Check.Equal(10f, four[0] + four[1] + four[2] + four[3], "the sum of four");
        foreach (int index in new[] { -1, 4 }) {
            Check.Throws<IndexOutOfRangeException>(() => two[index] = 9, "Vector2[" + index + "]");
            Check.Throws<IndexOutOfRangeException>(() => three[index] = 9, "Vector3[" + index + "]");
            Check.Throws<IndexOutOfRangeException>(() => four[index] = 9, "Vector4[" + index + "]");
            Check.Throws<IndexOutOfRangeException>(() =>
                new Quaternion()[index].ToString(), "Quaternion[" + index + "]");
        }
        Check.Throws<IndexOutOfRangeException>(() => three[3].ToString(), "Vector3[3]");
        Check.Throws<IndexOutOfRangeException>(() => two[2].ToString(), "Vector2[2]");
    }

    public static void QuaternionsWithoutTheEngine() {
        // Half a turn's sine and cosine: a quarter turn about y, and the same about x.
        float half = Mathf.Sqrt(0.5f);
        Quaternion aboutY = new Quaternion(0, half, 0, half), aboutX = new Quaternion(half, 0, 0, half);
        Check.True(aboutY * Vector3.axisZ == Vector3.axisX, "z turned about y");
        Check.True(aboutX * Vector3.axisZ == Vector3.negativeAxisY, "z turned about x");
        Check.True(aboutY * aboutX * Vector3.axisZ == aboutY * (aboutX * Vector3.axisZ),
                   "the right one turns first");
        Check.Equal(aboutY, Quaternion.identity * aboutY, "the identity before a rotation");
        Check.Equal(new Vector3(1, 2, 3), Quaternion.identity * new Vector3(1, 2, 3),
                    "the identity of a point");

        var opposite = new Quaternion(0, -half, 0, -half);
        Check.False(aboutY == opposite, "a rotation == its negative");
        Check.Equal(0f, Quaternion.Angle(Quaternion.identity, new Quaternion(0, 0, 0, -1)),
                    "the angle to the negative");
        Check.True(Math.Abs(Quaternion.Angle(Quaternion.identity, aboutY) - 90) < 1e-4,
                   "a quarter turn has 90 degrees");
        var nan = new Quaternion(NaN, 0, 0, 1);
        var same = nan;
        Check.False(nan == same || nan != same, "== or != with a NaN");
        Check.True(nan.Equals(same), "Equals with a NaN");
    }

    public static void TextIsTheSameInEveryLanguage() {
        var before = System.Threading.Thread.CurrentThread.CurrentCulture;
        System.Threading.Thread.CurrentThread.CurrentCulture = new System.Globalization.CultureInfo("de-DE");
        Check.Equal("(1.5, -2, 0)", new Vector3(1.5f, -2, 0).ToString(), "the text");
        System.Threading.Thread.CurrentThread.CurrentCulture = before;
    }
}
