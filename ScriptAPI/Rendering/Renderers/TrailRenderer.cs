using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Draws a ribbon behind the game object as it moves.</summary>
    public class TrailRenderer : Renderer {
        /// <summary>The lifetime of each point of the trail, in seconds.</summary>
        public extern float time { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float startWidth { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float endWidth { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// Destroys the game object once the trail is gone; one that never got three points stays.
        /// </summary>
        public extern bool autodestruct { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
