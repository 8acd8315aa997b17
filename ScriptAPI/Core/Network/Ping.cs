using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Measures the round-trip time to a host.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class Ping {
        private IntPtr nativePing;

        [MethodImpl(InternalCall)]
        public extern Ping(string address);
        ~Ping() { DestroyPing(); }

        public extern bool isDone { [MethodImpl(InternalCall)] get; }
        /// <summary>In milliseconds; -1 while there is no answer.</summary>
        public extern int time { [MethodImpl(InternalCall)] get; }
        public extern string ip { [MethodImpl(InternalCall)] get; }

        private void DestroyPing() => INTERNAL_CALL_DestroyPing(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DestroyPing(Ping self);
    }
}
