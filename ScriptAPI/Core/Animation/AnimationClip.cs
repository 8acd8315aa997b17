using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Curves that animate the properties of a game object and its descendants.</summary>
    public class AnimationClip : Object {
        [MethodImpl(InternalCall)]
        public extern AnimationClip();

        /// <summary>In seconds.</summary>
        public extern float length { [MethodImpl(InternalCall)] get; }
        public extern float frameRate { [MethodImpl(InternalCall)] get; }

        /// <summary>
        /// Animates a property of the descendant at the path, whose names are separated by "/". A null curve
        /// removes the property's curve. A position with a curve for x alone has 0 as its y and z.
        /// </summary>
        /// <remarks>
        /// A Transform has the properties "localPosition", "localRotation" and "localScale", followed by ".x" and
        /// so on. Those of a Material are named as in its shader: "_Color.a", "_MainTex.offset.x", and
        /// "[1]._Color.a" for the renderer's second material. A script has its public fields, and any other
        /// component the fields that a scene's JSON file sets: "m_Intensity" and "m_Color.r" for a Light. Only
        /// float and bool fields are animated. A curve for any other name does nothing.
        /// </remarks>
        public void SetCurve(string relativePath, Type type, string propertyName, AnimationCurve curve) =>
            INTERNAL_CALL_SetCurve(this, relativePath, type, propertyName, curve);
        /// <summary>Makes rotations take the shorter arc from key to key.</summary>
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
