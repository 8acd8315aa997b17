using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A line segment that extends downwards, for use as a simple wheel or foot.</summary>
    public class RaycastCollider : Collider {
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float length { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
