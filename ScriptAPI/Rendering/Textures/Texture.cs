using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class Texture : Object {
        /// <summary>The number of largest mip levels that every texture skips.</summary>
        public static extern int masterTextureLimit {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern AnisotropicFiltering anisotropicFiltering {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        /// <summary>The width in pixels. Only a render texture's size can be set.</summary>
        public virtual int width { get { return Internal_GetWidth(this); } set { throw SizeIsFixed(); } }
        public virtual int height { get { return Internal_GetHeight(this); } set { throw SizeIsFixed(); } }
        private static Exception SizeIsFixed() => new Exception("The size of this texture is read-only.");

        public extern FilterMode filterMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int anisoLevel { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern TextureWrapMode wrapMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float mipMapBias { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        private static int Internal_GetWidth(Texture texture) => INTERNAL_CALL_Internal_GetWidth(texture);
        private static int Internal_GetHeight(Texture texture) => INTERNAL_CALL_Internal_GetHeight(texture);

        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetWidth(Texture texture);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetHeight(Texture texture);
    }
}
