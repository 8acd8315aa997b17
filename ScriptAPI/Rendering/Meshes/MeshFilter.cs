using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Gives the game object's renderer its mesh.</summary>
    public class MeshFilter : Component {
        /// <summary>This object's own mesh. Reading it makes a copy of a shared one.</summary>
        public extern Mesh mesh { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Mesh sharedMesh { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
