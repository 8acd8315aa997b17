using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>Yielded by a coroutine to go on after that many seconds of game time.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class WaitForSeconds : WaitInstruction {
        // Read by the engine.
        private readonly float seconds;

        public WaitForSeconds(float seconds) { this.seconds = seconds; }
    }
}
