using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Text that is drawn as a mesh in the scene.</summary>
    public class TextMesh : Component {
        public extern string text { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Font font { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
