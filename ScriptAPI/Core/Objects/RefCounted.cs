using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A script's reference to a reference-counted native object that is not an Object. It compares equal to null
    /// once the engine has released that, and to every other reference to the same one.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class RefCounted {
        // Set by the engine, together with one reference that the finaliser releases.
        private IntPtr nativeObject;

        ~RefCounted() { Internal_ReleaseRefCounted(); }

        public static bool operator ==(RefCounted a, RefCounted b) => NativeOf(a) == NativeOf(b);
        public static bool operator !=(RefCounted a, RefCounted b) => !(a == b);
        public static implicit operator bool(RefCounted a) => a != null;
        public override bool Equals(object other) => other as RefCounted == this;
        public override int GetHashCode() => nativeObject.GetHashCode();

        private static IntPtr NativeOf(RefCounted a) => (object)a == null ? IntPtr.Zero : a.nativeObject;

        private void Internal_ReleaseRefCounted() => INTERNAL_CALL_Internal_ReleaseRefCounted(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_ReleaseRefCounted(RefCounted self);
    }
}
