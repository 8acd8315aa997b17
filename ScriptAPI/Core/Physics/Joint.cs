using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Ties the game object's rigid body to another one, or to the world when there is no other. Angles are
    /// in degrees, axes and points in the game object's own space.
    /// </summary>
    public class Joint : Component {
        public extern Rigidbody connectedBody {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 axis { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 anchor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float breakForce { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float breakTorque { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
