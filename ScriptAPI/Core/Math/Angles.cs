namespace OrvelEngine {
    /// <summary>Converts between degrees and radians with the same factors as the native code.</summary>
    internal static class Angles {
        public const float RadiansPerDegree = 0.0174532924f;
        public const float DegreesPerRadian = 57.2957802f;

        public static float ToRadians(float degrees) => (float)((double)degrees * RadiansPerDegree);
    }
}
