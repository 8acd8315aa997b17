using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Holds two bodies together like a spring that is slack between two distances. They are those from its anchor to
    /// the point of the connected body that was there when the two were joined.
    /// </summary>
    public class SpringJoint : Joint {
        public extern float spring { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float damper { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float minDistance { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float maxDistance { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
