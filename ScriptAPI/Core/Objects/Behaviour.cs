using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A component that can be enabled and disabled.</summary>
    public class Behaviour : Component {
        public extern bool enabled { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
