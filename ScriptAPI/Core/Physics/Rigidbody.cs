using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Lets the physics simulation move the game object. Directions and points are in world space; methods
    /// named Relative use the body's local space.
    /// </summary>
    public class Rigidbody : Component {
        public extern Vector3 velocity { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>In radians per second.</summary>
        public extern Vector3 angularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>
        /// The part of its speed that the body loses per second. A ball rolls on until drag and angularDrag stop it.
        /// </summary>
        public extern float drag { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float angularDrag { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float mass { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Sets the mass from the volume of the colliders.</summary>
        public void SetDensity(float density) => INTERNAL_CALL_SetDensity(this, density);
        public extern bool useGravity { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether only scripts move the body. Forces then do nothing.</summary>
        public extern bool isKinematic { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool freezeRotation { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        public void AddForce(Vector3 force) => AddForce(force, ForceMode.Force);
        public void AddForce(Vector3 force, ForceMode mode) => INTERNAL_CALL_AddForce(this, ref force, mode);
        public void AddForce(float x, float y, float z) => AddForce(x, y, z, ForceMode.Force);
        public void AddForce(float x, float y, float z, ForceMode mode) =>
            AddForce(new Vector3(x, y, z), mode);
        public void AddRelativeForce(Vector3 force) => AddRelativeForce(force, ForceMode.Force);
        public void AddRelativeForce(Vector3 force, ForceMode mode) =>
            INTERNAL_CALL_AddRelativeForce(this, ref force, mode);
        public void AddRelativeForce(float x, float y, float z) => AddRelativeForce(x, y, z, ForceMode.Force);
        public void AddRelativeForce(float x, float y, float z, ForceMode mode) =>
            AddRelativeForce(new Vector3(x, y, z), mode);
        public void AddTorque(Vector3 torque) => AddTorque(torque, ForceMode.Force);
        public void AddTorque(Vector3 torque, ForceMode mode) =>
            INTERNAL_CALL_AddTorque(this, ref torque, mode);
        public void AddTorque(float x, float y, float z) => AddTorque(x, y, z, ForceMode.Force);
        public void AddTorque(float x, float y, float z, ForceMode mode) =>
            AddTorque(new Vector3(x, y, z), mode);
        public void AddRelativeTorque(Vector3 torque) => AddRelativeTorque(torque, ForceMode.Force);
        public void AddRelativeTorque(Vector3 torque, ForceMode mode) =>
            INTERNAL_CALL_AddRelativeTorque(this, ref torque, mode);
        public void AddRelativeTorque(float x, float y, float z) =>
            AddRelativeTorque(x, y, z, ForceMode.Force);
        public void AddRelativeTorque(float x, float y, float z, ForceMode mode) =>
            AddRelativeTorque(new Vector3(x, y, z), mode);

        public void AddForceAtPosition(Vector3 force, Vector3 position) =>
            AddForceAtPosition(force, position, ForceMode.Force);
        public void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode) =>
            INTERNAL_CALL_AddForceAtPosition(this, ref force, ref position, mode);

        /// <summary>
        /// Pushes the body away from a point, with a force that falls to zero at the radius. The modifier
        /// lowers the point, so that bodies are thrown upwards.
        /// </summary>
        public void AddExplosionForce(float explosionForce, Vector3 explosionPosition,
                                      float explosionRadius) =>
            AddExplosionForce(explosionForce, explosionPosition, explosionRadius, 0);
        public void AddExplosionForce(float explosionForce, Vector3 explosionPosition, float explosionRadius,
                                      float upwardsModifier) =>
            AddExplosionForce(explosionForce, explosionPosition, explosionRadius, upwardsModifier,
                              ForceMode.Force);
        public void AddExplosionForce(float explosionForce, Vector3 explosionPosition, float explosionRadius,
                                      float upwardsModifier, ForceMode mode) =>
            INTERNAL_CALL_AddExplosionForce(this, explosionForce, ref explosionPosition, explosionRadius,
                                            upwardsModifier, mode);

        public Vector3 ClosestPointOnBounds(Vector3 position) =>
            INTERNAL_CALL_ClosestPointOnBounds(this, ref position);
        public Vector3 GetRelativePointVelocity(Vector3 relativePoint) =>
            INTERNAL_CALL_GetRelativePointVelocity(this, ref relativePoint);
        public Vector3 GetPointVelocity(Vector3 worldPoint) =>
            INTERNAL_CALL_GetPointVelocity(this, ref worldPoint);

        /// <summary>In the body's local space.</summary>
        public extern Vector3 centerOfMass { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 worldCenterOfMass { [MethodImpl(InternalCall)] get; }
        /// <summary>The rotation of the inertia tensor's principal axes.</summary>
        public extern Quaternion inertiaTensorRotation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 inertiaTensor {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool detectCollisions {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool useConeFriction { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 position { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Quaternion rotation { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        /// <summary>Moves a kinematic body in the next step, pushing what it touches.</summary>
        public void MovePosition(Vector3 position) => INTERNAL_CALL_MovePosition(this, ref position);
        public void MoveRotation(Quaternion rotation) => INTERNAL_CALL_MoveRotation(this, ref rotation);
        public extern RigidbodyInterpolation interpolation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public void Sleep() => INTERNAL_CALL_Sleep(this);
        /// <summary>A ball that spins in place stays awake for long: velocity tells whether it has stopped.</summary>
        public bool IsSleeping() => INTERNAL_CALL_IsSleeping(this);
        public void WakeUp() => INTERNAL_CALL_WakeUp(this);

        /// <summary>
        /// 6 by default. With more, light things on joints bear heavy ones more firmly, such as the planks of a bridge.
        /// The highest count of all bodies that are awake applies to all, and costs time.
        /// </summary>
        public extern int solverIterationCount {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The body falls asleep after staying below this speed for a while.</summary>
        public extern float sleepVelocity { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float sleepAngularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>In radians per second; 7 by default, which keeps tumbling things calm. A ball that rolls freely
        /// needs its speed divided by its radius.</summary>
        public extern float maxAngularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The older name of the property.</summary>
        public void SetMaxAngularVelocity(float a) { maxAngularVelocity = a; }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetDensity(Rigidbody self, float density);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddForce(Rigidbody self, ref Vector3 force, ForceMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddRelativeForce(
            Rigidbody self, ref Vector3 force, ForceMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddTorque(Rigidbody self, ref Vector3 torque,
                                                           ForceMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddRelativeTorque(
            Rigidbody self, ref Vector3 torque, ForceMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddForceAtPosition(
            Rigidbody self, ref Vector3 force, ref Vector3 position, ForceMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddExplosionForce(
            Rigidbody self, float explosionForce, ref Vector3 explosionPosition, float explosionRadius,
            float upwardsModifier, ForceMode mode);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_ClosestPointOnBounds(
            Rigidbody self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_GetRelativePointVelocity(
            Rigidbody self, ref Vector3 relativePoint);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_GetPointVelocity(Rigidbody self, ref Vector3 worldPoint);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_MovePosition(Rigidbody self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_MoveRotation(Rigidbody self, ref Quaternion rotation);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Sleep(Rigidbody self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsSleeping(Rigidbody self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_WakeUp(Rigidbody self);
    }
}
