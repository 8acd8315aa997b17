using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Pushes and turns the game object's rigid body at every fixed step. Relative means along the body's own
    /// axes.
    /// </summary>
    public class ConstantForce : Behaviour {
        public extern Vector3 force { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 relativeForce {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 torque { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 relativeTorque {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
