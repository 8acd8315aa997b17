using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Low-level render state for immediate drawing. This device ignores individual vertices: use
    /// Graphics.DrawMeshNow.
    /// </summary>
    public class GL {
        public const int Lines = 1;
        public const int Triangles = 4;
        public const int TriangleStrip = 5;
        public const int Quads = 7;

        public static void Begin(int mode) => INTERNAL_CALL_Begin(mode);
        public static void End() => INTERNAL_CALL_End();
        public static void Vertex3(float x, float y, float z) => INTERNAL_CALL_Vertex3(x, y, z);
        public static void Vertex(Vector3 v) => INTERNAL_CALL_Vertex(ref v);
        public static void Color(Color c) => INTERNAL_CALL_Color(ref c);
        public static void TexCoord(Vector3 v) => INTERNAL_CALL_TexCoord(ref v);
        public static void TexCoord2(float x, float y) => INTERNAL_CALL_TexCoord2(x, y);
        public static void TexCoord3(float x, float y, float z) => INTERNAL_CALL_TexCoord3(x, y, z);
        public static void MultiTexCoord2(int unit, float x, float y) =>
            INTERNAL_CALL_MultiTexCoord2(unit, x, y);
        public static void MultiTexCoord3(int unit, float x, float y, float z) =>
            INTERNAL_CALL_MultiTexCoord3(unit, x, y, z);
        public static void MultiTexCoord(int unit, Vector3 v) => INTERNAL_CALL_MultiTexCoord(unit, ref v);

        /// <summary>Loads a projection that maps (0, 0) to (1, 1) onto the viewport.</summary>
        public static void LoadOrtho() => INTERNAL_CALL_LoadOrtho();
        /// <summary>Loads a projection in which one unit is one pixel.</summary>
        public static void LoadPixelMatrix() => INTERNAL_CALL_LoadPixelMatrix();
        public static void LoadPixelMatrix(float left, float right, float bottom, float top) =>
            LoadPixelMatrixArgs(left, right, bottom, top);
        public static void Viewport(Rect pixelRect) => INTERNAL_CALL_Viewport(ref pixelRect);
        public static void LoadProjectionMatrix(Matrix4x4 m) => INTERNAL_CALL_LoadProjectionMatrix(ref m);
        public static void LoadIdentity() => INTERNAL_CALL_LoadIdentity();
        public static extern Matrix4x4 modelview {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static void MultMatrix(Matrix4x4 m) => INTERNAL_CALL_MultMatrix(ref m);
        public static void PushMatrix() => INTERNAL_CALL_PushMatrix();
        public static void PopMatrix() => INTERNAL_CALL_PopMatrix();
        public static void SetRevertBackfacing(bool revertBackFaces) =>
            INTERNAL_CALL_SetRevertBackfacing(revertBackFaces);
        public static void Clear(bool clearDepth, bool clearColor, Color backgroundColor) =>
            INTERNAL_CALL_Clear(clearDepth, clearColor, ref backgroundColor);

        private static void LoadPixelMatrixArgs(float left, float right, float bottom, float top) =>
            INTERNAL_CALL_LoadPixelMatrixArgs(left, right, bottom, top);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Begin(int mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_End();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Vertex3(float x, float y, float z);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Vertex(ref Vector3 v);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Color(ref Color c);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_TexCoord(ref Vector3 v);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_TexCoord2(float x, float y);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_TexCoord3(float x, float y, float z);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_MultiTexCoord2(int unit, float x, float y);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_MultiTexCoord3(int unit, float x, float y, float z);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_MultiTexCoord(int unit, ref Vector3 v);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadOrtho();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadPixelMatrix();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Viewport(ref Rect pixelRect);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadProjectionMatrix(ref Matrix4x4 m);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadIdentity();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_MultMatrix(ref Matrix4x4 m);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PushMatrix();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PopMatrix();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetRevertBackfacing(bool revertBackFaces);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Clear(bool clearDepth, bool clearColor,
                                                       ref Color backgroundColor);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadPixelMatrixArgs(
            float left, float right, float bottom, float top);
    }
}
