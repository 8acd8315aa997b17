using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>What the game object's camera shows behind everything.</summary>
    public class Skybox : Behaviour {
        public extern Material material { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
