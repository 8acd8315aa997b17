using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A texture that cameras draw into.</summary>
    public class RenderTexture : Texture {
        public RenderTexture(int width, int height, int depth) {
            Internal_CreateRenderTexture(this);
            this.width = width;
            this.height = height;
            this.depth = depth;
        }

        /// <summary>Returns a render texture from a pool. Give it back with ReleaseTemporary.</summary>
        public static RenderTexture GetTemporary(int width, int height) => GetTemporary(width, height, 0);
        public static RenderTexture GetTemporary(int width, int height, int depthBuffer) =>
            GetTemporary(width, height, depthBuffer, RenderTextureFormat.ARGB32);
        public static RenderTexture GetTemporary(int width, int height, int depthBuffer,
                                                 RenderTextureFormat format) =>
            INTERNAL_CALL_GetTemporary(width, height, depthBuffer, format);
        public static void ReleaseTemporary(RenderTexture temp) => INTERNAL_CALL_ReleaseTemporary(temp);

        public override int width {
            get { return Internal_GetWidth(this); }
            set { Internal_SetWidth(this, value); }
        }
        public override int height {
            get { return Internal_GetHeight(this); }
            set { Internal_SetHeight(this, value); }
        }
        /// <summary>Bits of the depth buffer: 0, 16 or 24.</summary>
        public extern int depth { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isPowerOfTwo { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern RenderTextureFormat format {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool useMipMap { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool isCubemap { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        /// <summary>Creates the texture on the device. Returns false if that fails.</summary>
        public bool Create() => INTERNAL_CALL_Create(this);
        public void Release() => INTERNAL_CALL_Release(this);
        public bool IsCreated() => INTERNAL_CALL_IsCreated(this);
        public void SetGlobalShaderProperty(string propertyName) =>
            INTERNAL_CALL_SetGlobalShaderProperty(this, propertyName);
        public void SetBorderColor(Color color) => INTERNAL_CALL_SetBorderColor(this, ref color);

        /// <summary>The current render target, or null for the screen.</summary>
        public static extern RenderTexture active {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool enabled { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        /// <summary>The UV offset that aligns texels with pixels; zero on this device.</summary>
        public Vector2 GetTexelOffset() {
            Vector2 offset;
            Internal_GetTexelOffset(this, out offset);
            return offset;
        }

        private static void Internal_CreateRenderTexture(RenderTexture rt) =>
            INTERNAL_CALL_Internal_CreateRenderTexture(rt);
        private static int Internal_GetWidth(RenderTexture rt) => INTERNAL_CALL_Internal_GetWidth(rt);
        private static void Internal_SetWidth(RenderTexture rt, int value) =>
            INTERNAL_CALL_Internal_SetWidth(rt, value);
        private static int Internal_GetHeight(RenderTexture rt) => INTERNAL_CALL_Internal_GetHeight(rt);
        private static void Internal_SetHeight(RenderTexture rt, int value) =>
            INTERNAL_CALL_Internal_SetHeight(rt, value);
        private static void Internal_GetTexelOffset(RenderTexture tex, out Vector2 offset) =>
            INTERNAL_CALL_Internal_GetTexelOffset(tex, out offset);

        [MethodImpl(InternalCall)]
        private static extern RenderTexture INTERNAL_CALL_GetTemporary(
            int width, int height, int depthBuffer, RenderTextureFormat format);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ReleaseTemporary(RenderTexture temp);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Create(RenderTexture self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Release(RenderTexture self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsCreated(RenderTexture self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalShaderProperty(
            RenderTexture self, string propertyName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetBorderColor(RenderTexture self, ref Color color);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CreateRenderTexture(RenderTexture rt);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetWidth(RenderTexture rt);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetWidth(RenderTexture rt, int value);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetHeight(RenderTexture rt);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_SetHeight(RenderTexture rt, int value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetTexelOffset(
            RenderTexture tex, out Vector2 offset);
    }
}
