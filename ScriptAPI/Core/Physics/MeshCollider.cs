using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class MeshCollider : Collider {
        /// <summary>The older name of sharedMesh.</summary>
        public Mesh mesh { get { return sharedMesh; } set { sharedMesh = value; } }
        /// <summary>Has to be set again when the mesh has changed.</summary>
        public extern Mesh sharedMesh { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether the collider uses the convex hull of the mesh.</summary>
        public extern bool convex { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// Whether balls roll over the mesh as over a round surface, not over flat triangles: for half pipes and loops.
        /// </summary>
        public extern bool smoothSphereCollisions {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
