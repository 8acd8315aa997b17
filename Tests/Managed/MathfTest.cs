using System;
using OrvelEngine;

static class MathfTest {
    const float NaN = float.NaN;

    public static void RoundsAndConverts() {
        Check.Equal(2f, Mathf.Round(2.5f), "Round(2.5)");
        Check.Equal(4f, Mathf.Round(3.5f), "Round(3.5)");
        Check.Equal(-2, Mathf.RoundAsInt(-2.5f), "RoundAsInt(-2.5)");
        Check.Equal(-3, Mathf.FloorAsInt(-2.5f), "FloorAsInt(-2.5)");
        Check.Equal(4, Mathf.IntAbove(3), "IntAbove(3)");
        Check.Equal(3, Mathf.IntAbove(2.2f), "IntAbove(2.2)");
        Check.Equal(-2, Mathf.IntAbove(-2.5f), "IntAbove(-2.5)");
    }

    public static void ComparesAlsoOddNumbers() {
        Check.Equal(1f, Mathf.Sign(0), "Sign(0)");
        Check.Equal(1f, Mathf.Sign(-0f), "Sign(-0)");
        Check.Equal(-1f, Mathf.Sign(NaN), "Sign(NaN)");
        Check.True(1 / Mathf.Abs(-0f) < 0, "Abs keeps -0");
        Check.Throws<OverflowException>(() => Mathf.Abs(int.MinValue), "Abs of the smallest int");
        Check.Equal(1f, Mathf.Min(NaN, 1f), "Min(NaN, 1)");
        Check.Equal(NaN, Mathf.Min(1f, NaN), "Min(1, NaN)");
        Check.Equal(1f, Mathf.Max(NaN, 1f), "Max(NaN, 1)");
        Check.Equal(NaN, Mathf.Max(1f, NaN), "Max(1, NaN)");
        Check.Equal(10f, Mathf.Clamp(5f, 10f, 0f), "Clamp below swapped limits");
        Check.Equal(0f, Mathf.Clamp(20f, 10f, 0f), "Clamp above swapped limits");
        Check.Equal(NaN, Mathf.ClampToUnit(NaN), "ClampToUnit(NaN)");
        Check.False(Mathf.NearlyEqual(1, 1.00000012f), "1 and the next number are nearly equal");
        Check.True(Mathf.NearlyEqual(0, -0f), "0 and -0 are nearly equal");
    }

    public static void Interpolates() {
        Check.Equal(10f, Mathf.Lerp(0, 10, 1.5f), "Lerp beyond the end");
        Check.Equal(0f, Mathf.Lerp(0, 10, -1), "Lerp before the start");
        Check.Equal(0.5f, Mathf.SmoothStep(0, 1, 0.5f), "SmoothStep in the middle");
        Check.Equal(0.15625f, Mathf.SmoothStep(0, 1, 0.25f), "SmoothStep at a quarter");
        Check.Equal(-0.25f, Mathf.GammaCurve(-0.5f, 1, 2), "GammaCurve of a negative value");
        Check.Equal(3f, Mathf.GammaCurve(3, 1, 2), "GammaCurve beyond its range");
        foreach (var c in new[] { new[] { 10f, 20, 15, 0.5f }, new[] { 20f, 10, 15, 0.5f },
                                  new[] { 10f, 20, 25, 1 }, new[] { 20f, 10, 25, 0 }, new[] { 20f, 10, 5, 1 },
                                  new[] { 10f, 10, 10, 0 } })
            Check.Equal(c[3], Mathf.FractionBetween(c[0], c[1], c[2]),
                        "FractionBetween " + c[0] + ", " + c[1]);
    }

    public static void GoesAroundInCircles() {
        Check.Equal(359f, Mathf.Wrap(-1, 360), "Wrap(-1)");
        Check.Equal(10f, Mathf.Wrap(370, 360), "Wrap(370)");
        Check.Equal(1f, Mathf.Bounce(3, 2), "Bounce(3, 2)");
        Check.Equal(0f, Mathf.Bounce(4, 2), "Bounce(4, 2)");
        Check.Equal(360f, Mathf.LerpDegrees(350, 10, 0.5f), "LerpDegrees upwards over the full turn");
        Check.Equal(0f, Mathf.LerpDegrees(10, 350, 0.5f), "LerpDegrees downwards over the full turn");
        foreach (var c in new[] { new[] { 350f, 10, 20 }, new[] { 10f, 350, -20 }, new[] { 0f, 180, 180 },
                                  new[] { 0f, -180, 180 } })
            Check.Equal(c[2], Mathf.AngleDifference(c[0], c[1]), "AngleDifference " + c[0] + ", " + c[1]);
    }

    struct Step {
        public float current, target, velocity, smoothTime, maxSpeed, deltaTime, result, newVelocity;
    }

    public static void FollowsLikeASpring() {
        float unlimited = float.PositiveInfinity;
        var steps = new[] {
            new Step { target = 10, smoothTime = 0.5f, maxSpeed = unlimited, deltaTime = 0.02f,
                       result = 0.0294710f, newVelocity = 2.95423f },
            new Step { target = 10, smoothTime = 0.5f, maxSpeed = 1, deltaTime = 0.02f, result = 0.00147355f,
                       newVelocity = 0.147712f },
            // Would swing past the target.
            new Step { current = 9.99f, target = 10, velocity = 50, smoothTime = 0.5f, maxSpeed = unlimited,
                       deltaTime = 0.02f, result = 10 },
            // The game is paused, and there is nowhere to go.
            new Step { current = 10, target = 10, velocity = 3, smoothTime = 0.5f, maxSpeed = unlimited,
                       result = 10 },
        };
        foreach (Step step in steps) {
            float velocity = step.velocity;
            float result = Mathf.SpringFollow(step.current, step.target, ref velocity, step.smoothTime,
                                              step.maxSpeed, step.deltaTime);
            Check.True(Math.Abs(result - step.result) < 1e-6,
                       "the place is " + result + ", not " + step.result);
            Check.True(Math.Abs(velocity - step.newVelocity) < 1e-5,
                       "the velocity is " + velocity + ", not " + step.newVelocity);
        }

        float noSmoothing = 0, least = 0;
        Check.Equal(Mathf.SpringFollow(0, 1, ref least, 0.0001f, unlimited, 0.00001f),
                    Mathf.SpringFollow(0, 1, ref noSmoothing, 0, unlimited, 0.00001f),
                    "without smoothing time");

        float turning = 0;
        Check.True(Mathf.SpringFollowAngle(350, 10, ref turning, 0.5f, unlimited, 0.02f) > 350,
                   "350 degrees go up to 370");
    }
}
