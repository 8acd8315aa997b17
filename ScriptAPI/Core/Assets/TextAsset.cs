using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class TextAsset : Object {
        public extern string text { [MethodImpl(InternalCall)] get; }
        public extern byte[] bytes { [MethodImpl(InternalCall)] get; }

        public override string ToString() => text;
    }
}
