using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class LensFlare : Behaviour {
        public extern Flare flare { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float brightness { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Color color { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
