using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Draws meshes and textures that have no game object.</summary>
    public class Graphics {
        private const int AllParts = -1;

        /// <summary>
        /// Queues a mesh for this frame, lit like any object of the scene, for one camera or for all.
        /// </summary>
        public static void DrawMesh(Mesh mesh, Vector3 position, Quaternion rotation, Material material,
                                    int layer) =>
            DrawMesh(mesh, position, rotation, material, layer, null);
        public static void DrawMesh(Mesh mesh, Vector3 position, Quaternion rotation, Material material,
                                    int layer, Camera camera) =>
            DrawMesh(mesh, position, rotation, material, layer, camera, 0);
        public static void DrawMesh(Mesh mesh, Vector3 position, Quaternion rotation, Material material,
                                    int layer, Camera camera, int submeshIndex) =>
            DrawMesh(mesh, position, rotation, material, layer, camera, submeshIndex, null);
        public static void DrawMesh(Mesh mesh, Vector3 position, Quaternion rotation, Material material,
                                    int layer, Camera camera, int submeshIndex,
                                    MaterialPropertyBlock properties) =>
            DrawMesh(mesh, position, rotation, material, layer, camera, submeshIndex, properties, true, true);
        public static void DrawMesh(Mesh mesh, Vector3 position, Quaternion rotation, Material material,
                                    int layer, Camera camera, int submeshIndex,
                                    MaterialPropertyBlock properties, bool castShadows,
                                    bool receiveShadows) =>
            Internal_DrawMeshTR(mesh, position, rotation, material, layer, camera, submeshIndex, properties,
                                castShadows, receiveShadows);
        public static void DrawMesh(Mesh mesh, Matrix4x4 matrix, Material material, int layer) =>
            DrawMesh(mesh, matrix, material, layer, null);
        public static void DrawMesh(Mesh mesh, Matrix4x4 matrix, Material material, int layer,
                                    Camera camera) =>
            DrawMesh(mesh, matrix, material, layer, camera, 0);
        public static void DrawMesh(Mesh mesh, Matrix4x4 matrix, Material material, int layer, Camera camera,
                                    int submeshIndex) =>
            DrawMesh(mesh, matrix, material, layer, camera, submeshIndex, null);
        public static void DrawMesh(Mesh mesh, Matrix4x4 matrix, Material material, int layer, Camera camera,
                                    int submeshIndex, MaterialPropertyBlock properties) =>
            DrawMesh(mesh, matrix, material, layer, camera, submeshIndex, properties, true, true);
        public static void DrawMesh(Mesh mesh, Matrix4x4 matrix, Material material, int layer, Camera camera,
                                    int submeshIndex, MaterialPropertyBlock properties, bool castShadows,
                                    bool receiveShadows) =>
            Internal_DrawMeshMatrix(mesh, matrix, material, layer, camera, submeshIndex, properties,
                                    castShadows, receiveShadows);

        /// <summary>Draws a mesh, or one sub-mesh, immediately with the current material pass.</summary>
        public static void DrawMeshNow(Mesh mesh, Vector3 position, Quaternion rotation) =>
            DrawMeshNow(mesh, position, rotation, AllParts);
        public static void DrawMeshNow(Mesh mesh, Vector3 position, Quaternion rotation, int materialIndex) =>
            Internal_DrawMeshNow1(mesh, position, rotation, materialIndex);
        public static void DrawMeshNow(Mesh mesh, Matrix4x4 matrix) => DrawMeshNow(mesh, matrix, AllParts);
        public static void DrawMeshNow(Mesh mesh, Matrix4x4 matrix, int materialIndex) =>
            Internal_DrawMeshNow2(mesh, matrix, materialIndex);
        /// <summary>The older name of DrawMeshNow.</summary>
        public static void DrawMeshImmediate(Mesh mesh, Vector3 position, Quaternion rotation) =>
            DrawMeshNow(mesh, position, rotation);
        public static void DrawMeshImmediate(Mesh mesh, Vector3 position, Quaternion rotation,
                                             int materialIndex) =>
            DrawMeshNow(mesh, position, rotation, materialIndex);
        public static void DrawMeshImmediate(Mesh mesh, Matrix4x4 matrix) => DrawMeshNow(mesh, matrix);
        public static void DrawMeshImmediate(Mesh mesh, Matrix4x4 matrix, int materialIndex) =>
            DrawMeshNow(mesh, matrix, materialIndex);

        /// <summary>
        /// Draws a texture at a rectangle in screen pixels. The borders, in texels, are not stretched; a
        /// colour of 50% grey leaves the texture untinted.
        /// </summary>
        public static void DrawTexture(Rect screenRect, Texture texture) =>
            DrawTexture(screenRect, texture, null);
        public static void DrawTexture(Rect screenRect, Texture texture, Material mat) =>
            DrawTexture(screenRect, texture, 0, 0, 0, 0, mat);
        public static void DrawTexture(Rect screenRect, Texture texture, int leftBorder, int rightBorder,
                                       int topBorder, int bottomBorder) =>
            DrawTexture(screenRect, texture, leftBorder, rightBorder, topBorder, bottomBorder, null);
        public static void DrawTexture(Rect screenRect, Texture texture, int leftBorder, int rightBorder,
                                       int topBorder, int bottomBorder, Material mat) =>
            DrawTexture(screenRect, texture, new Rect(0, 0, 1, 1), leftBorder, rightBorder, topBorder,
                        bottomBorder, mat);
        public static void DrawTexture(Rect screenRect, Texture texture, Rect sourceRect, int leftBorder,
                                       int rightBorder, int topBorder, int bottomBorder) =>
            DrawTexture(screenRect, texture, sourceRect, leftBorder, rightBorder, topBorder, bottomBorder,
                        null);
        public static void DrawTexture(Rect screenRect, Texture texture, Rect sourceRect, int leftBorder,
                                       int rightBorder, int topBorder, int bottomBorder, Material mat) =>
            DrawTexture(screenRect, texture, sourceRect, leftBorder, rightBorder, topBorder, bottomBorder,
                        new Color(0.5f, 0.5f, 0.5f, 0.5f), mat);
        public static void DrawTexture(Rect screenRect, Texture texture, Rect sourceRect, int leftBorder,
                                       int rightBorder, int topBorder, int bottomBorder, Color color) =>
            DrawTexture(screenRect, texture, sourceRect, leftBorder, rightBorder, topBorder, bottomBorder,
                        color, null);
        public static void DrawTexture(Rect screenRect, Texture texture, Rect sourceRect, int leftBorder,
                                       int rightBorder, int topBorder, int bottomBorder, Color color,
                                       Material mat) =>
            INTERNAL_CALL_DrawTexture(ref screenRect, texture, ref sourceRect, leftBorder, rightBorder,
                                      topBorder, bottomBorder, ref color, mat);

        /// <summary>Sets the lights for immediate drawing.</summary>
        public static void SetupVertexLights(Light[] lights) => INTERNAL_CALL_SetupVertexLights(lights);
        public static string graphicsDeviceName => SystemInfo.graphicsDeviceName;
        public static string graphicsDeviceVendor => SystemInfo.graphicsDeviceVendor;
        public static string graphicsDeviceVersion => SystemInfo.graphicsDeviceVersion;
        public static bool supportsVertexPrograms => SystemInfo.supportsVertexPrograms;

        private static void Internal_DrawMeshTR(Mesh mesh, Vector3 position, Quaternion rotation,
                                                Material material, int layer, Camera camera, int submeshIndex,
                                                MaterialPropertyBlock properties, bool castShadows,
                                                bool receiveShadows) =>
            INTERNAL_CALL_Internal_DrawMeshTR(mesh, ref position, ref rotation, material, layer, camera,
                                              submeshIndex, properties, castShadows, receiveShadows);
        private static void Internal_DrawMeshMatrix(Mesh mesh, Matrix4x4 matrix, Material material, int layer,
                                                    Camera camera, int submeshIndex,
                                                    MaterialPropertyBlock properties, bool castShadows,
                                                    bool receiveShadows) =>
            INTERNAL_CALL_Internal_DrawMeshMatrix(mesh, ref matrix, material, layer, camera, submeshIndex,
                                                  properties, castShadows, receiveShadows);
        private static void Internal_DrawMeshNow1(Mesh mesh, Vector3 position, Quaternion rotation,
                                                  int materialIndex) =>
            INTERNAL_CALL_Internal_DrawMeshNow1(mesh, ref position, ref rotation, materialIndex);
        private static void Internal_DrawMeshNow2(Mesh mesh, Matrix4x4 matrix, int materialIndex) =>
            INTERNAL_CALL_Internal_DrawMeshNow2(mesh, ref matrix, materialIndex);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawTexture(ref Rect screenRect, Texture texture,
                                                             ref Rect sourceRect, int leftBorder,
                                                             int rightBorder, int topBorder, int bottomBorder,
                                                             ref Color color, Material mat);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetupVertexLights(Light[] lights);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_DrawMeshTR(
            Mesh mesh, ref Vector3 position, ref Quaternion rotation, Material material, int layer,
            Camera camera, int submeshIndex, MaterialPropertyBlock properties, bool castShadows,
            bool receiveShadows);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_DrawMeshMatrix(
            Mesh mesh, ref Matrix4x4 matrix, Material material, int layer, Camera camera, int submeshIndex,
            MaterialPropertyBlock properties, bool castShadows, bool receiveShadows);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_DrawMeshNow1(
            Mesh mesh, ref Vector3 position, ref Quaternion rotation, int materialIndex);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_DrawMeshNow2(
            Mesh mesh, ref Matrix4x4 matrix, int materialIndex);
    }
}
