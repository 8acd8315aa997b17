using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A wheel with its suspension and the grip of its tire. It moves no picture of a wheel: a script turns that by
    /// steerAngle and rpm. Without motorTorque the car rolls on, until brakeTorque stops it.
    /// </summary>
    public class WheelCollider : Collider {
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float radius { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float suspensionDistance {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>
        /// The default carries no car. A good spring is the weight on the wheel, in newtons, divided by how far it may
        /// sink, in metres; a good damper is a seventh of that.
        /// </summary>
        public extern JointSpring suspensionSpring {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float mass { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern WheelFrictionCurve forwardFriction {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern WheelFrictionCurve sidewaysFriction {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float motorTorque { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float brakeTorque { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>In degrees.</summary>
        public extern float steerAngle { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isGrounded { [MethodImpl(InternalCall)] get; }
        /// <summary>Gets the contact with the ground; returns false if the wheel is in the air.</summary>
        public bool GetGroundHit(out WheelHit hit) => INTERNAL_CALL_GetGroundHit(this, out hit);
        public extern float rpm { [MethodImpl(InternalCall)] get; }

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetGroundHit(WheelCollider self, out WheelHit hit);
    }
}
