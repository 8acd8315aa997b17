using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class CapsuleCollider : Collider {
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Set it before the height: the straight part keeps its length until then.</summary>
        public extern float radius { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float height { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The axis along which the height runs: 0 for x, 1 for y, 2 for z.</summary>
        public extern int direction { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
