using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The point from which the game's sound is heard.</summary>
    public class AudioListener : Behaviour {
        /// <summary>The master volume.</summary>
        public static extern float volume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether all sound is paused.</summary>
        public static extern bool pause { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AudioVelocityUpdateMode velocityUpdateMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
