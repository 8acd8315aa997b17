using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Draws a mesh that follows its bones.</summary>
    public class SkinnedMeshRenderer : Renderer {
        public extern Transform[] bones { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern SkinQuality quality { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Mesh sharedMesh { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool skinNormals { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether skin and bounds also follow the bones while no camera sees them.</summary>
        public extern bool updateWhenOffscreen {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
