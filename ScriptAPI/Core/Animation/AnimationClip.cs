using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Curves over time for the properties of a game object and those below it.</summary>
    public class AnimationClip : Object {
        [MethodImpl(InternalCall)]
        public extern AnimationClip();

        /// <summary>In seconds.</summary>
        public extern float length { [MethodImpl(InternalCall)] get; }
        public extern float frameRate { [MethodImpl(InternalCall)] get; }

        /// <summary>
        /// Animates a property of the object at the path below the animated one, its names joined by "/". No
        /// curve removes what was there.
        /// </summary>
        public void SetCurve(string relativePath, Type type, string propertyName, AnimationCurve curve) =>
            INTERNAL_CALL_SetCurve(this, relativePath, type, propertyName, curve);
        /// <summary>Lets rotations go the shorter way from key to key.</summary>
        public void EnsureQuaternionContinuity() => INTERNAL_CALL_EnsureQuaternionContinuity(this);
        public void ClearCurves() => INTERNAL_CALL_ClearCurves(this);
        /// <summary>The clip keeps a copy of the event.</summary>
        public void AddEvent(AnimationEvent evt) => INTERNAL_CALL_AddEvent(this, evt);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetCurve(AnimationClip self, string relativePath, Type type,
                                                          string propertyName, AnimationCurve curve);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_EnsureQuaternionContinuity(AnimationClip self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ClearCurves(AnimationClip self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddEvent(AnimationClip self, AnimationEvent evt);
    }
}
