using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The time of the frame, in seconds. It stands still within a frame, but for realtimeSinceStartup.
    /// </summary>
    public class Time {
        public static extern float time { [MethodImpl(InternalCall)] get; }
        public static extern float timeSinceLevelLoad { [MethodImpl(InternalCall)] get; }
        public static extern float deltaTime { [MethodImpl(InternalCall)] get; }
        public static extern float smoothDeltaTime { [MethodImpl(InternalCall)] get; }
        /// <summary>The longest time that one frame may bring the game forward.</summary>
        public static extern float maximumDeltaTime {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float fixedTime { [MethodImpl(InternalCall)] get; }
        public static extern float fixedDeltaTime {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>How fast the game runs: 1 as the clock, 0 paused.</summary>
        public static extern float timeScale {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int frameCount { [MethodImpl(InternalCall)] get; }
        public static extern int renderedFrameCount { [MethodImpl(InternalCall)] get; }
        public static extern float realtimeSinceStartup { [MethodImpl(InternalCall)] get; }
        /// <summary>When not 0, every frame lasts one part in this many of a second of game time.</summary>
        public static extern int captureFramerate {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
