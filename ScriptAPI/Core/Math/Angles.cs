namespace OrvelEngine {
    /// <summary>Degrees and radians, with the factors that the engine uses.</summary>
    internal static class Angles {
        public const float RadiansPerDegree = 0.0174532924f;
        public const float DegreesPerRadian = 57.2957802f;

        public static float ToRadians(float degrees) => (float)((double)degrees * RadiansPerDegree);
    }
}
