using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The device's hardware and capabilities. Sizes are in megabytes.</summary>
    public class SystemInfo {
        public static extern string operatingSystem { [MethodImpl(InternalCall)] get; }
        public static extern string processorType { [MethodImpl(InternalCall)] get; }
        public static extern int processorCount { [MethodImpl(InternalCall)] get; }
        public static extern int systemMemorySize { [MethodImpl(InternalCall)] get; }
        public static extern int graphicsMemorySize { [MethodImpl(InternalCall)] get; }
        public static extern string graphicsDeviceName { [MethodImpl(InternalCall)] get; }
        public static extern string graphicsDeviceVendor { [MethodImpl(InternalCall)] get; }
        public static extern string graphicsDeviceVersion { [MethodImpl(InternalCall)] get; }
        public static extern bool supportsShadows { [MethodImpl(InternalCall)] get; }
        public static extern bool supportsRenderTextures { [MethodImpl(InternalCall)] get; }
        public static extern bool supportsImageEffects { [MethodImpl(InternalCall)] get; }
        public static extern bool supportsVertexPrograms { [MethodImpl(InternalCall)] get; }

        public static bool SupportsRenderTextureFormat(RenderTextureFormat format) =>
            INTERNAL_CALL_SupportsRenderTextureFormat(format);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_SupportsRenderTextureFormat(RenderTextureFormat format);
    }
}
