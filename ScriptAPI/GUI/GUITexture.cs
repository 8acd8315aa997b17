using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class GUITexture : GUIElement {
        /// <summary>Half grey, (0.5, 0.5, 0.5, 0.5), shows the picture as painted.</summary>
        public extern Color color { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Texture texture { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The texture's rectangle, in pixels relative to the element's position.</summary>
        public extern Rect pixelInset { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
