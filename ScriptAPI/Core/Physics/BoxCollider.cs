using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class BoxCollider : Collider {
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 size { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public Vector3 extents { get { return size * 0.5f; } set { size = value * 2; } }
    }
}
