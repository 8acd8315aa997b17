using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class Font : Object {
        public extern Material material { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public bool HasCharacter(char c) => INTERNAL_CALL_HasCharacter(this, c);
        public extern Vector2 hackedOffset { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_HasCharacter(Font self, char c);
    }
}
