using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class GeometryUtility {
        /// <summary>
        /// Returns the six planes of the camera's frustum, with their normals pointing inwards.
        /// </summary>
        public static Plane[] ExtractPlanes(Camera camera) =>
            ExtractPlanes(camera.projectionMatrix * camera.worldToCameraMatrix);
        public static Plane[] ExtractPlanes(Matrix4x4 worldToProjectionMatrix) {
            var planes = new Plane[6];
            Internal_ExtractPlanes(planes, worldToProjectionMatrix);
            return planes;
        }
        /// <summary>Returns false if the box lies entirely behind one of the planes.</summary>
        public static bool TestPlanesAABB(Plane[] planes, Bounds bounds) =>
            INTERNAL_CALL_TestPlanesAABB(planes, ref bounds);

        private static void Internal_ExtractPlanes(Plane[] planes, Matrix4x4 matrix) =>
            INTERNAL_CALL_Internal_ExtractPlanes(planes, ref matrix);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_TestPlanesAABB(Plane[] planes, ref Bounds bounds);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_ExtractPlanes(Plane[] planes, ref Matrix4x4 matrix);
    }
}
