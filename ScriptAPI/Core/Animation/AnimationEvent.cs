using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Calls a script's function at a time of a clip. The event passed to that function is read-only, and
    /// valid only until the function returns.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class AnimationEvent {
        private IntPtr nativeEvent;
        // 1 when this object owns the event, 0 when it was lent by the engine.
        private int source;

        [MethodImpl(InternalCall)]
        public extern AnimationEvent();
        ~AnimationEvent() {
            if (source != 0)
                Destroy();
        }

        public extern string data { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern string functionName { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>In seconds from the clip's start.</summary>
        public extern float time { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern SendMessageOptions messageOptions {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The state that plays the clip.</summary>
        public extern AnimationState animationState { [MethodImpl(InternalCall)] get; }

        private void Destroy() => INTERNAL_CALL_Destroy(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Destroy(AnimationEvent self);
    }
}
