using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Lets a body turn about one axis.</summary>
    public class HingeJoint : Joint {
        public extern JointMotor motor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern JointLimits limits { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Pulls towards an angle.</summary>
        public extern JointSpring spring { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool useMotor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool useLimits { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool useSpring { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>In degrees per second.</summary>
        public extern float velocity { [MethodImpl(InternalCall)] get; }
        public extern float angle { [MethodImpl(InternalCall)] get; }
    }
}
