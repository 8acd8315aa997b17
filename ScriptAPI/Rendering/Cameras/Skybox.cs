using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Overrides the level's skybox for the camera on the same game object.</summary>
    public class Skybox : Behaviour {
        public extern Material material { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
