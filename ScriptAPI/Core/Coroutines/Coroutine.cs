using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A running coroutine. Another coroutine may yield it to wait until it has finished.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class Coroutine {
        // The engine's record of the coroutine, of which this object holds one reference.
        private IntPtr nativeCoroutine;

        // Only the engine creates coroutines.
        private Coroutine() {}
        ~Coroutine() { ReleaseCoroutine(); }

        private void ReleaseCoroutine() => INTERNAL_CALL_ReleaseCoroutine(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ReleaseCoroutine(Coroutine self);
    }
}
