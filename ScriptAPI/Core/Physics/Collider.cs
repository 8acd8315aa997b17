using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Gives the game object a shape for the physics simulation.</summary>
    public class Collider : Component {
        /// <summary>
        /// The rigid body of this game object or an ancestor that owns the shape; null if it is static.
        /// </summary>
        public extern Rigidbody attachedRigidbody { [MethodImpl(InternalCall)] get; }
        /// <summary>Whether the shape only reports overlaps and blocks nothing.</summary>
        public extern bool isTrigger { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>This collider's own material. Reading it makes a copy of a shared one.</summary>
        public extern PhysicMaterial material {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public Vector3 ClosestPointOnBounds(Vector3 position) =>
            INTERNAL_CALL_ClosestPointOnBounds(this, ref position);
        public extern PhysicMaterial sharedMaterial {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Bounds bounds { [MethodImpl(InternalCall)] get; }

        /// <summary>Casts a ray against this shape alone.</summary>
        public bool Raycast(Ray ray, out RaycastHit hitInfo, float distance) =>
            Internal_Raycast(this, ray, out hitInfo, distance);

        private static bool Internal_Raycast(Collider collider, Ray ray, out RaycastHit hit,
                                             float distance) =>
            INTERNAL_CALL_Internal_Raycast(collider, ref ray, out hit, distance);

        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_ClosestPointOnBounds(Collider self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_Raycast(
            Collider collider, ref Ray ray, out RaycastHit hit, float distance);
    }
}
