using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The simulation's settings and spatial queries. Directions need not be normalised, but must not be
    /// zero.
    /// </summary>
    public class Physics {
        private const int AllLayers = -1;
        // Layer 2 is "Ignore Raycast".
        private const int AllButIgnoredLayers = ~(1 << 2);
        private const float Infinity = float.PositiveInfinity;

        public static extern Vector3 gravity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>How deep things may rest in each other, in metres; 0.01 by default.</summary>
        public static extern float minPenetrationForPenalty {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>
        /// Impacts slower than this, in metres per second, do not bounce; 2 by default. A game with small balls,
        /// such as billiards, needs about 0.2.
        /// </summary>
        public static extern float bounceThreshold {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The older name of bounceThreshold.</summary>
        public static float legacyBounceThreshold {
            get { return bounceThreshold; }
            set { bounceThreshold = value; }
        }
        public static extern float sleepVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float sleepAngularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float maxAngularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int solverIterationCount {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>Always 0.</summary>
        public static extern float penetrationPenaltyForce {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        /// <summary>
        /// Whether the ray hits anything. Like the other queries it finds triggers too, unless the layer mask leaves
        /// them out.
        /// </summary>
        public static bool Raycast(Vector3 origin, Vector3 direction) =>
            Raycast(origin, direction, Infinity, AllButIgnoredLayers);
        public static bool Raycast(Vector3 origin, Vector3 direction, float distance) =>
            Raycast(origin, direction, distance, AllButIgnoredLayers);
        public static bool Raycast(Vector3 origin, Vector3 direction, float distance, int layerMask) =>
            Internal_RaycastTest(origin, direction, distance, layerMask);
        public static bool Raycast(Ray ray) => Raycast(ray, Infinity, AllButIgnoredLayers);
        public static bool Raycast(Ray ray, float distance) => Raycast(ray, distance, AllButIgnoredLayers);
        public static bool Raycast(Ray ray, float distance, int layerMask) =>
            Raycast(ray.origin, ray.direction, distance, layerMask);

        /// <summary>Finds the nearest hit.</summary>
        public static bool Raycast(Vector3 origin, Vector3 direction, out RaycastHit hit) =>
            Raycast(origin, direction, out hit, Infinity, AllButIgnoredLayers);
        public static bool Raycast(Vector3 origin, Vector3 direction, out RaycastHit hit, float distance) =>
            Raycast(origin, direction, out hit, distance, AllButIgnoredLayers);
        public static bool Raycast(Vector3 origin, Vector3 direction, out RaycastHit hit, float distance,
                                   int layerMask) =>
            Internal_Raycast(origin, direction, out hit, distance, layerMask);
        public static bool Raycast(Ray ray, out RaycastHit hit) =>
            Raycast(ray, out hit, Infinity, AllButIgnoredLayers);
        public static bool Raycast(Ray ray, out RaycastHit hit, float distance) =>
            Raycast(ray, out hit, distance, AllButIgnoredLayers);
        public static bool Raycast(Ray ray, out RaycastHit hit, float distance, int layerMask) =>
            Raycast(ray.origin, ray.direction, out hit, distance, layerMask);

        /// <summary>Returns all hits, unsorted.</summary>
        public static RaycastHit[] RaycastAll(Ray ray) => RaycastAll(ray, Infinity, AllButIgnoredLayers);
        public static RaycastHit[] RaycastAll(Ray ray, float distance) =>
            RaycastAll(ray, distance, AllButIgnoredLayers);
        public static RaycastHit[] RaycastAll(Ray ray, float distance, int layerMask) =>
            RaycastAll(ray.origin, ray.direction, distance, layerMask);
        public static RaycastHit[] RaycastAll(Vector3 origin, Vector3 direction) =>
            RaycastAll(origin, direction, Infinity, AllButIgnoredLayers);
        public static RaycastHit[] RaycastAll(Vector3 origin, Vector3 direction, float distance) =>
            RaycastAll(origin, direction, distance, AllButIgnoredLayers);
        public static RaycastHit[] RaycastAll(Vector3 origin, Vector3 direction, float distance,
                                              int layerMask) =>
            INTERNAL_CALL_RaycastAll(ref origin, ref direction, distance, layerMask);

        /// <summary>Whether anything lies between two points.</summary>
        public static bool RaycastBetween(Vector3 start, Vector3 end) =>
            RaycastBetween(start, end, AllButIgnoredLayers);
        public static bool RaycastBetween(Vector3 start, Vector3 end, int layerMask) {
            Vector3 way = end - start;
            return Raycast(start, way, way.length, layerMask);
        }
        public static bool RaycastBetween(Vector3 start, Vector3 end, out RaycastHit hit) =>
            RaycastBetween(start, end, out hit, AllButIgnoredLayers);
        public static bool RaycastBetween(Vector3 start, Vector3 end, out RaycastHit hit, int layerMask) {
            Vector3 way = end - start;
            return Raycast(start, way, out hit, way.length, layerMask);
        }

        /// <summary>The colliders that touch the sphere, those on the ignored layer too.</summary>
        public static Collider[] OverlapSphere(Vector3 position, float radius) =>
            OverlapSphere(position, radius, AllLayers);
        public static Collider[] OverlapSphere(Vector3 position, float radius, int layerMask) =>
            INTERNAL_CALL_OverlapSphere(ref position, radius, layerMask);

        /// <summary>Whether any collider touches the shape.</summary>
        public static bool CheckSphere(Vector3 position, float radius) =>
            CheckSphere(position, radius, AllButIgnoredLayers);
        public static bool CheckSphere(Vector3 position, float radius, int layerMask) =>
            INTERNAL_CALL_CheckSphere(ref position, radius, layerMask);
        public static bool CheckCapsule(Vector3 start, Vector3 end, float radius) =>
            CheckCapsule(start, end, radius, AllButIgnoredLayers);
        public static bool CheckCapsule(Vector3 start, Vector3 end, float radius, int layerMask) =>
            INTERNAL_CALL_CheckCapsule(ref start, ref end, radius, layerMask);

        /// <summary>
        /// Lets two colliders pass through each other, or collide again. Switching either of them off ends this, and so
        /// does giving it a Rigidbody.
        /// </summary>
        public static void IgnoreCollision(Collider collider1, Collider collider2) =>
            IgnoreCollision(collider1, collider2, true);
        public static void IgnoreCollision(Collider collider1, Collider collider2, bool ignore) =>
            INTERNAL_CALL_IgnoreCollision(collider1, collider2, ignore);

        private static bool Internal_Raycast(Vector3 origin, Vector3 direction, out RaycastHit hit,
                                             float distance, int layerMask) =>
            INTERNAL_CALL_Internal_Raycast(ref origin, ref direction, out hit, distance, layerMask);
        private static bool Internal_RaycastTest(Vector3 origin, Vector3 direction, float distance,
                                                 int layerMask) =>
            INTERNAL_CALL_Internal_RaycastTest(ref origin, ref direction, distance, layerMask);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_Raycast(
            ref Vector3 origin, ref Vector3 direction, out RaycastHit hit, float distance, int layerMask);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_RaycastTest(
            ref Vector3 origin, ref Vector3 direction, float distance, int layerMask);
        [MethodImpl(InternalCall)]
        private static extern RaycastHit[] INTERNAL_CALL_RaycastAll(
            ref Vector3 origin, ref Vector3 direction, float distance, int layerMask);
        [MethodImpl(InternalCall)]
        private static extern Collider[] INTERNAL_CALL_OverlapSphere(
            ref Vector3 position, float radius, int layerMask);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CheckSphere(ref Vector3 position, float radius,
                                                             int layerMask);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CheckCapsule(ref Vector3 start, ref Vector3 end,
                                                              float radius, int layerMask);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_IgnoreCollision(Collider collider1, Collider collider2,
                                                                 bool ignore);
    }
}
