namespace OrvelEngine {
    public enum PrimitiveType {
        Sphere,
        Capsule,
        Cylinder,
        Cube,
        Plane
    }
}
