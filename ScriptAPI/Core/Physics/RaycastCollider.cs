using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A ray that carries what it hangs from, like a wheel without a wheel.</summary>
    public class RaycastCollider : Collider {
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float length { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
