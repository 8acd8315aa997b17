using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class SphereCollider : Collider {
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float radius { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
