using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Moves, grows and colours particles as they age.</summary>
    public class ParticleAnimator : Component {
        public extern bool doesAnimateColor {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 worldRotationAxis {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 localRotationAxis {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float sizeGrow { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 rndForce { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 force { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float damping { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Destroys the game object after the last particle.</summary>
        public extern bool autodestruct { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Five colours, from birth to death.</summary>
        public extern Color[] colorAnimation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
