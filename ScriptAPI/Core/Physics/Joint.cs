using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Connects the game object's rigid body to another one, or to the world if <c>connectedBody</c> is null.
    /// Angles are in degrees; axes and anchors are in the game object's local space.
    /// </summary>
    public class Joint : Component {
        /// <summary>
        /// Without one the joint holds on to the place in the world where its game object was when it became active.
        /// So give Instantiate the position of a bridge or a door instead of moving the clone afterwards, or switch its
        /// game object off and on after moving it.
        /// </summary>
        public extern Rigidbody connectedBody {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 axis { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 anchor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// In newtons. OnJointBreak gets the impulse of the step instead, the force times Time.fixedDeltaTime.
        /// </summary>
        public extern float breakForce { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float breakTorque { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
