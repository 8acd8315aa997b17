using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A 2D image. Pixels are ordered row by row from the bottom left. Changes show after Apply.
    /// </summary>
    public class Texture2D : Texture {
        public Texture2D(int width, int height) : this(width, height, TextureFormat.ARGB32, true) {}
        public Texture2D(int width, int height, TextureFormat format, bool mipmap) {
            Internal_Create(this, width, height, format, mipmap);
        }

        /// <summary>The number of mip levels, including the base level.</summary>
        public extern int mipmapCount { [MethodImpl(InternalCall)] get; }
        public extern TextureFormat format { [MethodImpl(InternalCall)] get; }

        public void SetPixel(int x, int y, Color color) => INTERNAL_CALL_SetPixel(this, x, y, ref color);
        public Color GetPixel(int x, int y) => INTERNAL_CALL_GetPixel(this, x, y);
        /// <summary>Returns the interpolated colour at texture coordinates from (0, 0) to (1, 1).</summary>
        public Color GetPixelBilinear(float u, float v) => INTERNAL_CALL_GetPixelBilinear(this, u, v);

        public void SetPixels(Color[] colors) => SetPixels(colors, 0);
        public void SetPixels(Color[] colors, int miplevel) =>
            SetPixels(0, 0, Halved(width, miplevel), Halved(height, miplevel), colors, miplevel);
        public void SetPixels(int x, int y, int blockWidth, int blockHeight, Color[] colors) =>
            SetPixels(x, y, blockWidth, blockHeight, colors, 0);
        public void SetPixels(int x, int y, int blockWidth, int blockHeight, Color[] colors, int miplevel) =>
            INTERNAL_CALL_SetPixels(this, x, y, blockWidth, blockHeight, colors, miplevel);
        public Color[] GetPixels() => GetPixels(0);
        public Color[] GetPixels(int miplevel) =>
            GetPixels(0, 0, Halved(width, miplevel), Halved(height, miplevel), miplevel);
        public Color[] GetPixels(int x, int y, int blockWidth, int blockHeight) =>
            GetPixels(x, y, blockWidth, blockHeight, 0);
        public Color[] GetPixels(int x, int y, int blockWidth, int blockHeight, int miplevel) =>
            INTERNAL_CALL_GetPixels(this, x, y, blockWidth, blockHeight, miplevel);
        internal static int Halved(int size, int miplevel) => Mathf.Max(size >> miplevel, 1);

        public void Apply() => Apply(true);
        public void Apply(bool updateMipmaps) => INTERNAL_CALL_Apply(this, updateMipmaps);
        /// <summary>
        /// Loads a PNG or JPEG file. If it cannot be decoded, the texture becomes a placeholder image and the
        /// result is false.
        /// </summary>
        public bool LoadImage(byte[] data) => INTERNAL_CALL_LoadImage(this, data);
        public byte[] EncodeToPNG() => INTERNAL_CALL_EncodeToPNG(this);
        public bool Resize(int width, int height) => Internal_ResizeWH(width, height);
        /// <summary>Changes the size and format. The new pixels are undefined.</summary>
        public bool Resize(int width, int height, TextureFormat format, bool hasMipMap) =>
            INTERNAL_CALL_Resize(this, width, height, format, hasMipMap);
        /// <summary>
        /// Packs the textures into this one and returns their UV rectangles, or null if they do not fit.
        /// </summary>
        public Rect[] PackTextures(Texture2D[] textures, int padding) =>
            PackTextures(textures, padding, 2048);
        public Rect[] PackTextures(Texture2D[] textures, int padding, int maximumAtlasSize) =>
            INTERNAL_CALL_PackTextures(this, textures, padding, maximumAtlasSize);
        /// <summary>
        /// Copies a rectangle of the current render target into this texture, which shows it after Apply.
        /// </summary>
        public void ReadPixels(Rect source, int destX, int destY) => ReadPixels(source, destX, destY, true);
        public void ReadPixels(Rect source, int destX, int destY, bool recalculateMipMaps) =>
            INTERNAL_CALL_ReadPixels(this, ref source, destX, destY, recalculateMipMaps);

        private static void Internal_Create(Texture2D self, int width, int height, TextureFormat format,
                                            bool mipmap) =>
            INTERNAL_CALL_Internal_Create(self, width, height, format, mipmap);
        private bool Internal_ResizeWH(int width, int height) =>
            INTERNAL_CALL_Internal_ResizeWH(this, width, height);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetPixel(Texture2D self, int x, int y, ref Color color);
        [MethodImpl(InternalCall)]
        private static extern Color INTERNAL_CALL_GetPixel(Texture2D self, int x, int y);
        [MethodImpl(InternalCall)]
        private static extern Color INTERNAL_CALL_GetPixelBilinear(Texture2D self, float u, float v);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetPixels(Texture2D self, int x, int y, int blockWidth,
                                                           int blockHeight, Color[] colors, int miplevel);
        [MethodImpl(InternalCall)]
        private static extern Color[] INTERNAL_CALL_GetPixels(Texture2D self, int x, int y, int blockWidth,
                                                              int blockHeight, int miplevel);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Apply(Texture2D self, bool updateMipmaps);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_LoadImage(Texture2D self, byte[] data);
        [MethodImpl(InternalCall)]
        private static extern byte[] INTERNAL_CALL_EncodeToPNG(Texture2D self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Resize(Texture2D self, int width, int height,
                                                        TextureFormat format, bool hasMipMap);
        [MethodImpl(InternalCall)]
        private static extern Rect[] INTERNAL_CALL_PackTextures(Texture2D self, Texture2D[] textures,
                                                                int padding, int maximumAtlasSize);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ReadPixels(Texture2D self, ref Rect source, int destX,
                                                            int destY, bool recalculateMipMaps);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_Create(Texture2D self, int width, int height,
                                                                 TextureFormat format, bool mipmap);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_ResizeWH(Texture2D self, int width, int height);
    }
}
