using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A shader together with values for its properties.</summary>
    public class Material : Object {
        private const string MainColor = "_Color";
        private const string MainTexture = "_MainTex";

        /// <summary>Creates a material with a new shader, compiled from source text.</summary>
        public Material(string contents) { Internal_CreateWithString(this, contents); }
        public Material(Shader shader) { Internal_CreateWithShader(this, shader); }
        public Material(Material source) { Internal_CreateWithMaterial(this, source); }
        public static Material Create(string contents) => new Material(contents);

        public extern Shader shader { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public Color color { get { return GetColor(MainColor); } set { SetColor(MainColor, value); } }
        public Texture mainTexture {
            get { return GetTexture(MainTexture); }
            set { SetTexture(MainTexture, value); }
        }
        public Vector2 mainTextureOffset {
            get { return GetTextureOffset(MainTexture); }
            set { SetTextureOffset(MainTexture, value); }
        }
        public Vector2 mainTextureScale {
            get { return GetTextureScale(MainTexture); }
            set { SetTextureScale(MainTexture, value); }
        }

        public void SetColor(string propertyName, Color color) =>
            INTERNAL_CALL_SetColor(this, propertyName, ref color);
        public Color GetColor(string propertyName) => INTERNAL_CALL_GetColor(this, propertyName);
        /// <summary>Vector and colour properties are interchangeable.</summary>
        public void SetVector(string propertyName, Vector4 vector) => SetColor(propertyName, vector);
        public Vector4 GetVector(string propertyName) => GetColor(propertyName);
        public void SetTexture(string propertyName, Texture texture) =>
            INTERNAL_CALL_SetTexture(this, propertyName, texture);
        public Texture GetTexture(string propertyName) => INTERNAL_CALL_GetTexture(this, propertyName);
        public void SetTextureOffset(string propertyName, Vector2 offset) =>
            INTERNAL_CALL_SetTextureOffset(this, propertyName, ref offset);
        public Vector2 GetTextureOffset(string propertyName) {
            Vector2 offset;
            Internal_GetTextureOffset(propertyName, out offset);
            return offset;
        }
        public void SetTextureScale(string propertyName, Vector2 scale) =>
            INTERNAL_CALL_SetTextureScale(this, propertyName, ref scale);
        public Vector2 GetTextureScale(string propertyName) {
            Vector2 scale;
            Internal_GetTextureScale(propertyName, out scale);
            return scale;
        }
        public void SetMatrix(string propertyName, Matrix4x4 matrix) =>
            INTERNAL_CALL_SetMatrix(this, propertyName, ref matrix);
        public Matrix4x4 GetMatrix(string propertyName) => INTERNAL_CALL_GetMatrix(this, propertyName);
        public void SetFloat(string propertyName, float value) =>
            INTERNAL_CALL_SetFloat(this, propertyName, value);
        public float GetFloat(string propertyName) => INTERNAL_CALL_GetFloat(this, propertyName);
        public bool HasProperty(string propertyName) => INTERNAL_CALL_HasProperty(this, propertyName);

        /// <summary>Returns the value of a shader tag, such as "Queue".</summary>
        public string GetTag(string tag, bool searchFallbacks) => GetTag(tag, searchFallbacks, "");
        public string GetTag(string tag, bool searchFallbacks, string defaultValue) =>
            INTERNAL_CALL_GetTag(this, tag, searchFallbacks, defaultValue);
        /// <summary>Sets the colours and floats by interpolating between two materials.</summary>
        public void Lerp(Material start, Material end, float t) => INTERNAL_CALL_Lerp(this, start, end, t);
        public void CopyPropertiesFromMaterial(Material other) =>
            INTERNAL_CALL_CopyPropertiesFromMaterial(this, other);

        public extern int passCount { [MethodImpl(InternalCall)] get; }
        /// <summary>Applies a pass for immediate drawing, such as Graphics.DrawMeshNow.</summary>
        public bool SetPass(int pass) => INTERNAL_CALL_SetPass(this, pass);
        public extern int renderQueue { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        private static void Internal_CreateWithString(Material self, string contents) =>
            INTERNAL_CALL_Internal_CreateWithString(self, contents);
        private static void Internal_CreateWithShader(Material self, Shader shader) =>
            INTERNAL_CALL_Internal_CreateWithShader(self, shader);
        private static void Internal_CreateWithMaterial(Material self, Material source) =>
            INTERNAL_CALL_Internal_CreateWithMaterial(self, source);
        private void Internal_GetTextureOffset(string propertyName, out Vector2 offset) =>
            INTERNAL_CALL_Internal_GetTextureOffset(this, propertyName, out offset);
        private void Internal_GetTextureScale(string propertyName, out Vector2 scale) =>
            INTERNAL_CALL_Internal_GetTextureScale(this, propertyName, out scale);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetColor(Material self, string propertyName,
                                                          ref Color color);
        [MethodImpl(InternalCall)]
        private static extern Color INTERNAL_CALL_GetColor(Material self, string propertyName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetTexture(Material self, string propertyName,
                                                            Texture texture);
        [MethodImpl(InternalCall)]
        private static extern Texture INTERNAL_CALL_GetTexture(Material self, string propertyName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetTextureOffset(
            Material self, string propertyName, ref Vector2 offset);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetTextureScale(Material self, string propertyName,
                                                                 ref Vector2 scale);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetMatrix(Material self, string propertyName,
                                                           ref Matrix4x4 matrix);
        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_GetMatrix(Material self, string propertyName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetFloat(Material self, string propertyName, float value);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetFloat(Material self, string propertyName);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_HasProperty(Material self, string propertyName);
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_GetTag(Material self, string tag, bool searchFallbacks,
                                                          string defaultValue);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Lerp(Material self, Material start, Material end, float t);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CopyPropertiesFromMaterial(Material self, Material other);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_SetPass(Material self, int pass);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CreateWithString(Material self, string contents);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CreateWithShader(Material self, Shader shader);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CreateWithMaterial(Material self, Material source);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetTextureOffset(
            Material self, string propertyName, out Vector2 offset);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetTextureScale(
            Material self, string propertyName, out Vector2 scale);
    }
}
