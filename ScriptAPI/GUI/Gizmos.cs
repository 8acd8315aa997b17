using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Debug drawings for a scene view. The player draws none of them.</summary>
    public static class Gizmos {
        public static extern Color color { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern Matrix4x4 matrix {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public static void DrawRay(Ray r) => DrawRay(r.origin, r.direction);
        public static void DrawRay(Vector3 from, Vector3 direction) => DrawLine(from, from + direction);
        public static void DrawLine(Vector3 from, Vector3 to) => INTERNAL_CALL_DrawLine(ref from, ref to);
        public static void DrawWireSphere(Vector3 center, float radius) =>
            INTERNAL_CALL_DrawWireSphere(ref center, radius);
        public static void DrawSphere(Vector3 center, float radius) =>
            INTERNAL_CALL_DrawSphere(ref center, radius);
        public static void DrawWireCube(Vector3 center, Vector3 size) =>
            INTERNAL_CALL_DrawWireCube(ref center, ref size);
        public static void DrawCube(Vector3 center, Vector3 size) =>
            INTERNAL_CALL_DrawCube(ref center, ref size);
        public static void DrawIcon(Vector3 center, string name) => INTERNAL_CALL_DrawIcon(ref center, name);
        public static void DrawFrustum(Vector3 center, float fov, float maxRange, float minRange,
                                       float aspect) =>
            INTERNAL_CALL_DrawFrustum(ref center, fov, maxRange, minRange, aspect);

        public static void DrawGUITexture(Rect screenRect, Texture texture) =>
            DrawGUITexture(screenRect, texture, null);
        public static void DrawGUITexture(Rect screenRect, Texture texture, Material mat) =>
            DrawGUITexture(screenRect, texture, 0, 0, 0, 0, mat);
        public static void DrawGUITexture(Rect screenRect, Texture texture, int leftBorder, int rightBorder,
                                          int topBorder, int bottomBorder) =>
            DrawGUITexture(screenRect, texture, leftBorder, rightBorder, topBorder, bottomBorder, null);
        public static void DrawGUITexture(Rect screenRect, Texture texture, int leftBorder, int rightBorder,
                                          int topBorder, int bottomBorder, Material mat) =>
            INTERNAL_CALL_DrawGUITexture(ref screenRect, texture, leftBorder, rightBorder, topBorder,
                                         bottomBorder, mat);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawLine(ref Vector3 from, ref Vector3 to);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawWireSphere(ref Vector3 center, float radius);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawSphere(ref Vector3 center, float radius);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawWireCube(ref Vector3 center, ref Vector3 size);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawCube(ref Vector3 center, ref Vector3 size);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawIcon(ref Vector3 center, string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawGUITexture(ref Rect screenRect, Texture texture,
                                                                int leftBorder, int rightBorder,
                                                                int topBorder, int bottomBorder,
                                                                Material mat);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawFrustum(ref Vector3 center, float fov, float maxRange,
                                                             float minRange, float aspect);
    }
}
