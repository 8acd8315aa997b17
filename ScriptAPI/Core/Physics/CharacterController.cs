using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Moves a character along walls and up slopes and steps. Forces don't affect it.</summary>
    public class CharacterController : Collider {
        /// <summary>
        /// Moves at a velocity, whose y is ignored, and applies gravity. Returns whether the character is
        /// grounded.
        /// </summary>
        public bool SimpleMove(Vector3 speed) => INTERNAL_CALL_SimpleMove(this, ref speed);
        /// <summary>Moves by a world-space displacement, as far as colliders allow.</summary>
        public CollisionFlags Move(Vector3 motion) => INTERNAL_CALL_Move(this, ref motion);

        /// <summary>Whether the last move ended on the ground.</summary>
        public extern bool isGrounded { [MethodImpl(InternalCall)] get; }
        public extern Vector3 velocity { [MethodImpl(InternalCall)] get; }
        public extern CollisionFlags collisionFlags { [MethodImpl(InternalCall)] get; }
        public extern float radius { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float height { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3 center { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>In degrees.</summary>
        public extern float slopeLimit { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float stepOffset { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether rigid bodies and other characters collide with this one.</summary>
        public extern bool detectCollisions {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_SimpleMove(CharacterController self, ref Vector3 speed);
        [MethodImpl(InternalCall)]
        private static extern CollisionFlags INTERNAL_CALL_Move(CharacterController self, ref Vector3 motion);
    }
}
