using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Locks, limits or drives each of a body's six degrees of freedom. Targets and limits describe the
    /// connected body relative to this one, or the reverse if <c>configuredInWorldSpace</c> is set.
    /// </summary>
    public class ConfigurableJoint : Joint {
        public extern Vector3 secondaryAxis {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern ConfigurableJointMotion xMotion {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern ConfigurableJointMotion yMotion {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern ConfigurableJointMotion zMotion {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern ConfigurableJointMotion angularXMotion {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern ConfigurableJointMotion angularYMotion {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern ConfigurableJointMotion angularZMotion {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit linearLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit lowAngularXLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit highAngularXLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit angularYLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern SoftJointLimit angularZLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 targetPosition {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern Vector3 targetVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern JointDrive xDrive { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern JointDrive yDrive { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern JointDrive zDrive { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Quaternion targetRotation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>In radians per second.</summary>
        public extern Vector3 targetAngularVelocity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern RotationDriveMode rotationDriveMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern JointDrive angularXDrive {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern JointDrive angularYZDrive {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern JointDrive slerpDrive {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern JointProjectionMode projectionMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float projectionDistance {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float projectionAngle {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool configuredInWorldSpace {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
