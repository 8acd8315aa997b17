namespace OrvelEngine {
    /// <summary>The tolerances of the vector types.</summary>
    internal static class Tolerance {
        /// <summary>Vectors whose squared distance is below this are equal by ==.</summary>
        public const float SameSquaredDistance = 9.99999944e-11f;

        /// <summary>A vector up to this length has no direction: it normalises to zero.</summary>
        public const float NoLength = 0.00001f;
    }
}
