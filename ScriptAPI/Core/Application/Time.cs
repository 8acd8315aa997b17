using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Game time, in seconds. All values except realtimeSinceStartup are constant within a frame.
    /// </summary>
    public class Time {
        public static extern float time { [MethodImpl(InternalCall)] get; }
        public static extern float timeSinceLevelLoad { [MethodImpl(InternalCall)] get; }
        /// <summary>The length of the frame, or in FixedUpdate that of the physics step.</summary>
        public static extern float deltaTime { [MethodImpl(InternalCall)] get; }
        public static extern float smoothDeltaTime { [MethodImpl(InternalCall)] get; }
        /// <summary>The most that one frame may advance the game time, before scaling.</summary>
        public static extern float maximumDeltaTime {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float fixedTime { [MethodImpl(InternalCall)] get; }
        public static extern float fixedDeltaTime {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The speed of game time: 1 is real time, 0 is paused.</summary>
        public static extern float timeScale {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int frameCount { [MethodImpl(InternalCall)] get; }
        public static extern int renderedFrameCount { [MethodImpl(InternalCall)] get; }
        /// <summary>With recorded input it is constant within a frame too, so it cannot time code there.</summary>
        public static extern float realtimeSinceStartup { [MethodImpl(InternalCall)] get; }
        /// <summary>
        /// If not 0, every frame advances the time by 1 / captureFramerate, however long it takes.
        /// </summary>
        public static extern int captureFramerate {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
