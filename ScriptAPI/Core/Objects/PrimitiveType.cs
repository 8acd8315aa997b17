namespace OrvelEngine {
    public enum PrimitiveType {
        Sphere,
        Capsule,
        /// <summary>Its collider is a capsule.</summary>
        Cylinder,
        Cube,
        Plane
    }
}
