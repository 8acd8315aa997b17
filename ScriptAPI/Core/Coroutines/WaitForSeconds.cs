using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>Yield this in a coroutine to resume after the given number of seconds of game time.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class WaitForSeconds : WaitInstruction {
        // Read by the engine.
        private readonly float seconds;

        public WaitForSeconds(float seconds) { this.seconds = seconds; }
    }
}
