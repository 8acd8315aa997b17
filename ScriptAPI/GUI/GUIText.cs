using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class GUIText : GUIElement {
        public extern string text { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>This element's own material.</summary>
        public extern Material material { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public Vector2 pixelOffset {
            get {
                Vector2 offset;
                Internal_GetPixelOffset(out offset);
                return offset;
            }
            set { Internal_SetPixelOffset(value); }
        }
        public extern Font font { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern TextAlignment alignment {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern TextAnchor anchor { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float lineSpacing { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float tabSize { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        private void Internal_GetPixelOffset(out Vector2 offset) =>
            INTERNAL_CALL_Internal_GetPixelOffset(this, out offset);
        private void Internal_SetPixelOffset(Vector2 offset) =>
            INTERNAL_CALL_Internal_SetPixelOffset(this, ref offset);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetPixelOffset(GUIText self, out Vector2 offset);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetPixelOffset(GUIText self, ref Vector2 offset);
    }
}
