using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Applies a force and a torque to the game object's rigid body in every fixed step. The relative ones
    /// are in the body's local space.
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
