using OrvelEngine;

static class Mechanics {
    // In m/s².
    public const float kGravity = 9.81f;

    // In joules, with that of its height above a place.
    public static float GetEnergy(Rigidbody body, Vector3 ground) {
        Vector3 v = body.velocity;
        Vector3 spin = Quaternion.Inverse(body.rotation * body.inertiaTensorRotation) * body.angularVelocity;
        float turning = Vector3.Dot(Vector3.MultiplyComponents(body.inertiaTensor, spin), spin);
        float height = -Vector3.Dot(Physics.gravity, body.worldCenterOfMass - ground);
        return body.mass * (v.lengthSquared / 2 + height) + turning / 2;
    }
}
