using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Lets a limb twist and swing within limits. Its twist limits count the other way round than a HingeJoint's.
    /// </summary>
    public class CharacterJoint : Joint {
        public extern Vector3 swingAxis { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern SoftJointLimit lowTwistLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit highTwistLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit swing1Limit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit swing2Limit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Quaternion targetRotation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 targetAngularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern JointDrive rotationDrive {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
