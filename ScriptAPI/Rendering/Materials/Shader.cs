using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Defines how a material is drawn. Properties have names such as "_Color".</summary>
    public class Shader : Object {
        public static void ClearAll() => INTERNAL_CALL_ClearAll();
        /// <summary>Returns the shader of that name, or null if the game has none.</summary>
        public static Shader Find(string name) => INTERNAL_CALL_Find(name);
        public extern bool isSupported { [MethodImpl(InternalCall)] get; }
        public static void EnableKeyword(string keyword) => INTERNAL_CALL_EnableKeyword(keyword);
        public static void DisableKeyword(string keyword) => INTERNAL_CALL_DisableKeyword(keyword);
        /// <summary>Sub-shaders with a higher level of detail than this are skipped.</summary>
        public extern int maximumLOD { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern int globalMaximumLOD {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int renderQueue { [MethodImpl(InternalCall)] get; }

        /// <summary>Global properties apply to every material that lacks a property of that name.</summary>
        public static void SetGlobalColor(string name, Color value) =>
            INTERNAL_CALL_SetGlobalColor(name, ref value);
        public static void SetGlobalVector(string name, Vector4 value) => SetGlobalColor(name, value);
        public static void SetGlobalFloat(string name, float value) =>
            INTERNAL_CALL_SetGlobalFloat(name, value);
        public static void SetGlobalTexture(string name, Texture value) =>
            INTERNAL_CALL_SetGlobalTexture(name, value);
        public static void SetGlobalMatrix(string name, Matrix4x4 value) =>
            INTERNAL_CALL_SetGlobalMatrix(name, ref value);
        public static void SetGlobalTexGenMode(string name, TexGenMode mode) =>
            INTERNAL_CALL_SetGlobalTexGenMode(name, mode);
        public static void SetGlobalTextureMatrixName(string name, string matrixName) =>
            INTERNAL_CALL_SetGlobalTextureMatrixName(name, matrixName);

        /// <summary>Static properties are shared by all materials of this shader.</summary>
        public void SetStaticFloat(string name, float value) =>
            INTERNAL_CALL_SetStaticFloat(this, name, value);
        public float GetStaticFloat(string name) => INTERNAL_CALL_GetStaticFloat(this, name);
        public void SetStaticColor(string name, Color value) =>
            INTERNAL_CALL_SetStaticColor(this, name, ref value);
        public Color GetStaticColor(string name) => INTERNAL_CALL_GetStaticColor(this, name);
        public void SetStaticTexture(string name, Texture value) =>
            INTERNAL_CALL_SetStaticTexture(this, name, value);
        public Texture GetStaticTexture(string name) => INTERNAL_CALL_GetStaticTexture(this, name);

        /// <summary>
        /// Returns the ID of a property name, which is valid for this run of the game only.
        /// </summary>
        public static int PropertyToID(string name) => INTERNAL_CALL_PropertyToID(name);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ClearAll();
        [MethodImpl(InternalCall)]
        private static extern Shader INTERNAL_CALL_Find(string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_EnableKeyword(string keyword);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DisableKeyword(string keyword);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalColor(string name, ref Color value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalFloat(string name, float value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalTexture(string name, Texture value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalMatrix(string name, ref Matrix4x4 value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalTexGenMode(string name, TexGenMode mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGlobalTextureMatrixName(string name, string matrixName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetStaticFloat(Shader self, string name, float value);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetStaticFloat(Shader self, string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetStaticColor(Shader self, string name, ref Color value);
        [MethodImpl(InternalCall)]
        private static extern Color INTERNAL_CALL_GetStaticColor(Shader self, string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetStaticTexture(Shader self, string name, Texture value);
        [MethodImpl(InternalCall)]
        private static extern Texture INTERNAL_CALL_GetStaticTexture(Shader self, string name);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_PropertyToID(string name);
    }
}
