using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The ears of the game.</summary>
    public class AudioListener : Behaviour {
        /// <summary>How loud everything is.</summary>
        public static extern float volume { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether all sound stands still.</summary>
        public static extern bool pause { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AudioVelocityUpdateMode velocityUpdateMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
