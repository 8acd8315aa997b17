using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Mathematics in single precision. Trigonometry takes radians, the functions named after angles or
    /// degrees take degrees. Pi is System.Math.PI, and infinity float.PositiveInfinity.
    /// </summary>
    public struct Mathf {
        public static float Sin(float f) => (float)Math.Sin(f);
        public static float Cos(float f) => (float)Math.Cos(f);
        public static float Tan(float f) => (float)Math.Tan(f);
        public static float Asin(float f) => (float)Math.Asin(f);
        public static float Acos(float f) => (float)Math.Acos(f);
        public static float Atan(float f) => (float)Math.Atan(f);
        public static float Atan2(float y, float x) => (float)Math.Atan2(y, x);
        public static float Sqrt(float f) => (float)Math.Sqrt(f);
        public static float Pow(float f, float p) => (float)Math.Pow(f, p);
        public static float Exp(float f) => (float)Math.Exp(f);
        public static float Log(float f) => (float)Math.Log(f);
        public static float Log(float f, float p) => (float)Math.Log(f, p);
        public static float Log10(float f) => (float)Math.Log10(f);

        // Math.Abs would turn -0 into 0.
        public static float Abs(float f) => f < 0 ? -f : f;
        public static int Abs(int i) => Math.Abs(i);
        public static float Sign(float f) => f >= 0 ? 1 : -1;

        public static float Ceil(float f) => (float)Math.Ceiling(f);
        public static float Floor(float f) => (float)Math.Floor(f);
        /// <summary>The nearest whole number; halves go to the even neighbour.</summary>
        public static float Round(float f) => (float)Math.Round(f);
        public static int FloorAsInt(float f) => (int)Math.Floor(f);
        public static int RoundAsInt(float f) => (int)Math.Round(f);
        /// <summary>The next whole number above, also for a whole number: 4 for 3.</summary>
        public static int IntAbove(float f) => (int)Math.Floor(f) + 1;

        public static float Min(float a, float b) => a < b ? a : b;
        public static int Min(int a, int b) => a < b ? a : b;
        public static float Max(float a, float b) => a > b ? a : b;
        public static int Max(int a, int b) => a > b ? a : b;
        public static float Clamp(float value, float min, float max) =>
            value < min ? min : value > max ? max : value;
        public static int Clamp(int value, int min, int max) => value < min ? min : value > max ? max : value;
        public static float ClampToUnit(float f) => Clamp(f, 0f, 1f);
        public static bool NearlyEqual(float a, float b) => Abs(a - b) < float.Epsilon;

        public static float Lerp(float a, float b, float t) => a + (b - a) * ClampToUnit(t);

        /// <summary>Interpolates between two angles along the shorter arc, in degrees.</summary>
        public static float LerpDegrees(float a, float b, float t) =>
            a + AngleDifference(a, b) * ClampToUnit(t);

        /// <summary>The shortest signed rotation from current to target, in (-180, 180] degrees.</summary>
        public static float AngleDifference(float current, float target) {
            float difference = Wrap(target - current, 360);
            return difference > 180 ? difference - 360 : difference;
        }

        /// <summary>Interpolates between two values, easing in and out.</summary>
        public static float SmoothStep(float from, float to, float t) {
            t = ClampToUnit(t);
            t = -2 * t * t * t + 3 * t * t;
            return to * t + from * (1 - t);
        }

        /// <summary>
        /// Applies a power curve to the range from 0 to absMax, mirrored for negative values. Values beyond it are
        /// unchanged.
        /// </summary>
        public static float GammaCurve(float value, float absMax, float gamma) {
            float size = Abs(value);
            float bent = size > absMax ? size : Pow(size / absMax, gamma) * absMax;
            return value < 0 ? -bent : bent;
        }

        /// <summary>The inverse of Lerp: 0 at from, 1 at to.</summary>
        public static float FractionBetween(float from, float to, float value) {
            if (from < to)
                return value < from ? 0 : value > to ? 1 : (value - from) / (to - from);
            if (to < from)
                return value < to ? 1 : value > from ? 0 : 1 - (value - to) / (from - to);
            return 0;
        }

        /// <summary>Wraps t into [0, length).</summary>
        public static float Wrap(float t, float length) => t - Floor(t / length) * length;

        /// <summary>Rises to the length and falls back to 0, over and over, as t grows.</summary>
        public static float Bounce(float t, float length) => length - Abs(Wrap(t, length * 2) - length);

        public static float SpringFollow(float current, float target, ref float velocity, float smoothTime) =>
            SpringFollow(current, target, ref velocity, smoothTime, float.PositiveInfinity, Time.deltaTime);
        public static float SpringFollow(float current, float target, ref float velocity, float smoothTime,
                                         float maxSpeed) =>
            SpringFollow(current, target, ref velocity, smoothTime, maxSpeed, Time.deltaTime);

        /// <summary>
        /// Follows a target like a critically damped spring, without overshooting. The caller keeps the velocity
        /// between calls; smoothTime is roughly the time to reach the target, in seconds.
        /// </summary>
        public static float SpringFollow(float current, float target, ref float velocity, float smoothTime,
                                         float maxSpeed, float deltaTime) {
            smoothTime = Max(0.0001f, smoothTime);
            float omega = 2 / smoothTime;
            float x = omega * deltaTime;
            float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);

            float maxChange = maxSpeed * smoothTime;
            float change = Clamp(current - target, -maxChange, maxChange);
            float temp = (velocity + omega * change) * deltaTime;
            float result = current - change + (change + temp) * decay;
            if (target - current > 0 == result > target) {
                velocity = 0;
                return target;
            }
            velocity = (velocity - omega * temp) * decay;
            return result;
        }

        public static float SpringFollowAngle(float current, float target, ref float velocity,
                                              float smoothTime) =>
            SpringFollowAngle(current, target, ref velocity, smoothTime, float.PositiveInfinity,
                              Time.deltaTime);
        public static float SpringFollowAngle(float current, float target, ref float velocity,
                                              float smoothTime, float maxSpeed) =>
            SpringFollowAngle(current, target, ref velocity, smoothTime, maxSpeed, Time.deltaTime);

        /// <summary>
        /// Follows an angle in degrees along the shorter arc; the result is not wrapped to 0 to 360.
        /// </summary>
        public static float SpringFollowAngle(float current, float target, ref float velocity,
                                              float smoothTime, float maxSpeed, float deltaTime) =>
            SpringFollow(current, current + AngleDifference(current, target), ref velocity, smoothTime,
                         maxSpeed, deltaTime);

        public static int ClosestPowerOfTwo(int value) => INTERNAL_CALL_ClosestPowerOfTwo(value);

        /// <summary>Smooth noise between about 0 and 1, the same for the same point.</summary>
        public static float PerlinNoise(float x, float y) => INTERNAL_CALL_PerlinNoise(x, y);

        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_ClosestPowerOfTwo(int value);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_PerlinNoise(float x, float y);
    }
}
