using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A value over time, defined by keys. The keys are sorted by time, and no two have the same time.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class AnimationCurve {
        private IntPtr nativeCurve;

        public AnimationCurve() : this(null) {}
        public AnimationCurve(params Keyframe[] keys) { Init(keys); }
        ~AnimationCurve() { Cleanup(); }

        /// <summary>A straight line between two points.</summary>
        public static AnimationCurve Linear(float timeStart, float valueStart, float timeEnd,
                                            float valueEnd) {
            // Two keys at the same time have no slope between them.
            double rise = (double)valueEnd - valueStart, run = (double)timeEnd - timeStart;
            float slope = run == 0 ? 0 : (float)(rise / run);
            return new AnimationCurve(new Keyframe(timeStart, valueStart, 0, slope),
                                      new Keyframe(timeEnd, valueEnd, slope, 0));
        }
        /// <summary>A curve between two points that starts and ends flat.</summary>
        public static AnimationCurve EaseInOut(float timeStart, float valueStart, float timeEnd,
                                               float valueEnd) =>
            new AnimationCurve(new Keyframe(timeStart, valueStart), new Keyframe(timeEnd, valueEnd));

        /// <summary>The number of keys.</summary>
        public extern int length { [MethodImpl(InternalCall)] get; }
        /// <summary>Returns a copy. Assign it back to apply changes.</summary>
        public Keyframe[] keys { get { return GetKeys(); } set { SetKeys(value); } }
        public Keyframe this[int index] => GetKey_Internal(index);
        /// <summary>How the curve continues before its first key and after its last.</summary>
        public extern WrapMode preWrapMode { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern WrapMode postWrapMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public float Evaluate(float time) => INTERNAL_CALL_Evaluate(this, time);

        /// <summary>
        /// Adds a key and smooths the slopes around it. Returns its index, or -1 if there already is a key at
        /// that time.
        /// </summary>
        public int AddKey(float time, float value) => INTERNAL_CALL_AddKey(this, time, value);
        /// <summary>Adds a key without smoothing.</summary>
        public int AddKey(Keyframe key) => AddKey_Internal(key);
        /// <summary>Replaces a key and returns its new index.</summary>
        public int MoveKey(int index, Keyframe key) => INTERNAL_CALL_MoveKey(this, index, ref key);
        public void RemoveKey(int index) => INTERNAL_CALL_RemoveKey(this, index);
        public void SmoothTangents(int index, float weight) =>
            INTERNAL_CALL_SmoothTangents(this, index, weight);

        private void Init(Keyframe[] keys) => INTERNAL_CALL_Init(this, keys);
        private void Cleanup() => INTERNAL_CALL_Cleanup(this);
        private int AddKey_Internal(Keyframe key) => INTERNAL_CALL_AddKey_Internal(this, ref key);
        private void SetKeys(Keyframe[] keys) => INTERNAL_CALL_SetKeys(this, keys);
        private Keyframe[] GetKeys() => INTERNAL_CALL_GetKeys(this);
        private Keyframe GetKey_Internal(int index) => INTERNAL_CALL_GetKey_Internal(this, index);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Init(AnimationCurve self, Keyframe[] keys);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Cleanup(AnimationCurve self);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Evaluate(AnimationCurve self, float time);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_AddKey(AnimationCurve self, float time, float value);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_AddKey_Internal(AnimationCurve self, ref Keyframe key);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_MoveKey(AnimationCurve self, int index, ref Keyframe key);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RemoveKey(AnimationCurve self, int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SmoothTangents(AnimationCurve self, int index, float weight);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetKeys(AnimationCurve self, Keyframe[] keys);
        [MethodImpl(InternalCall)]
        private static extern Keyframe[] INTERNAL_CALL_GetKeys(AnimationCurve self);
        [MethodImpl(InternalCall)]
        private static extern Keyframe INTERNAL_CALL_GetKey_Internal(AnimationCurve self, int index);
    }
}
