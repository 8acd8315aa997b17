using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Six square images that form a cube. Changes show after Apply.</summary>
    public class Cubemap : Texture {
        public Cubemap(int size, TextureFormat format, bool mipmap) {
            Internal_Create(this, size, format, mipmap);
        }

        public extern TextureFormat format { [MethodImpl(InternalCall)] get; }
        public void SetPixel(CubemapFace face, int x, int y, Color color) =>
            INTERNAL_CALL_SetPixel(this, face, x, y, ref color);
        public Color GetPixel(CubemapFace face, int x, int y) => INTERNAL_CALL_GetPixel(this, face, x, y);
        public void Apply() => Apply(true);
        public void Apply(bool updateMipmaps) => INTERNAL_CALL_Apply(this, updateMipmaps);

        private static void Internal_Create(Cubemap self, int size, TextureFormat format, bool mipmap) =>
            INTERNAL_CALL_Internal_Create(self, size, format, mipmap);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetPixel(Cubemap self, CubemapFace face, int x, int y,
                                                          ref Color color);
        [MethodImpl(InternalCall)]
        private static extern Color INTERNAL_CALL_GetPixel(Cubemap self, CubemapFace face, int x, int y);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Apply(Cubemap self, bool updateMipmaps);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_Create(Cubemap self, int size, TextureFormat format,
                                                                 bool mipmap);
    }
}
