using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class AudioClip : Object {
        /// <summary>In seconds.</summary>
        public extern float length { [MethodImpl(InternalCall)] get; }
        public extern bool isReadyToPlay { [MethodImpl(InternalCall)] get; }
    }
}
