using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The playback state of one clip. Times are in seconds; a normalized time runs from 0 to 1. A clone of the game
    /// object begins with fresh states: what a script has set here, it sets again there.
    /// </summary>
    public class AnimationState : RefCounted {
        public extern bool enabled { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The blend weight, 0 to 1.</summary>
        public extern float weight { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern WrapMode wrapMode { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float time { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float normalizedTime { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float speed { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float normalizedSpeed {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float length { [MethodImpl(InternalCall)] get; }
        /// <summary>Higher layers take their weight first; lower layers share what remains.</summary>
        public extern int layer { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AnimationClip clip { [MethodImpl(InternalCall)] get; }
        public extern string name { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AnimationBlendMode blendMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        /// <summary>Restricts the animation to this transform and, if recursive, its descendants.</summary>
        public void AddMixingTransform(Transform mix) => AddMixingTransform(mix, true);
        public void AddMixingTransform(Transform mix, bool recursive) =>
            INTERNAL_CALL_AddMixingTransform(this, mix, recursive);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddMixingTransform(
            AnimationState self, Transform mix, bool recursive);
    }
}
