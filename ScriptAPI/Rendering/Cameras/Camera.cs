using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Renders the scene from the game object's position. Screen points are in pixels from the bottom left
    /// and viewport points run from (0, 0) to (1, 1); their z is the distance from the camera.
    /// </summary>
    public class Camera : Behaviour {
        private const int AllFaces = 63;

        public float fovAngle { get { return fieldOfView; } set { fieldOfView = value; } }
        public float nearPlane { get { return nearClipPlane; } set { nearClipPlane = value; } }
        public float farPlane { get { return farClipPlane; } set { farClipPlane = value; } }
        /// <summary>The vertical field of view in degrees.</summary>
        public extern float fieldOfView { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float nearClipPlane { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float farClipPlane { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Half the height of the view when it is orthographic.</summary>
        public extern float orthographicSize {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern bool orthographic { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public bool isOrthographic { get { return orthographic; } set { orthographic = value; } }
        /// <summary>Cameras render in order of increasing depth.</summary>
        public extern float depth { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Width divided by height. Once set, it stays until ResetAspect is called.</summary>
        public extern float aspect { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern int cullingMask { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Color backgroundColor {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The viewport as a fraction of the target, from 0 to 1.</summary>
        public extern Rect rect { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Rect pixelRect { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// The texture to render into, or null for the screen. A camera with a texture draws only when a script calls
        /// Render; until then the texture is white in the GUI, and things that have it show their own colour alone. The
        /// texture takes over the background's alpha, which is nearly 0 by default: with 1 the GUI shows the background
        /// too.
        /// </summary>
        public extern RenderTexture targetTexture {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float pixelWidth { [MethodImpl(InternalCall)] get; }
        public extern float pixelHeight { [MethodImpl(InternalCall)] get; }
        public extern Matrix4x4 cameraToWorldMatrix { [MethodImpl(InternalCall)] get; }
        /// <summary>Once set, the matrices stay until they are reset.</summary>
        public extern Matrix4x4 worldToCameraMatrix {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public void ResetWorldToCameraMatrix() => INTERNAL_CALL_ResetWorldToCameraMatrix(this);
        public extern Matrix4x4 projectionMatrix {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public void ResetProjectionMatrix() => INTERNAL_CALL_ResetProjectionMatrix(this);
        public void ResetAspect() => INTERNAL_CALL_ResetAspect(this);
        public extern Vector3 velocity { [MethodImpl(InternalCall)] get; }
        public extern CameraClearFlags clearFlags {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public Vector3 WorldToScreenPoint(Vector3 position) =>
            INTERNAL_CALL_WorldToScreenPoint(this, ref position);
        public Vector3 WorldToViewportPoint(Vector3 position) =>
            INTERNAL_CALL_WorldToViewportPoint(this, ref position);
        public Vector3 ViewportToWorldPoint(Vector3 position) =>
            INTERNAL_CALL_ViewportToWorldPoint(this, ref position);
        public Vector3 ScreenToWorldPoint(Vector3 position) =>
            INTERNAL_CALL_ScreenToWorldPoint(this, ref position);
        public Vector3 ScreenToViewportPoint(Vector3 position) =>
            INTERNAL_CALL_ScreenToViewportPoint(this, ref position);
        public Vector3 ViewportToScreenPoint(Vector3 position) =>
            INTERNAL_CALL_ViewportToScreenPoint(this, ref position);
        public Ray ViewportPointToRay(Vector3 position) =>
            INTERNAL_CALL_ViewportPointToRay(this, ref position);
        public Ray ScreenPointToRay(Vector3 position) => INTERNAL_CALL_ScreenPointToRay(this, ref position);

        /// <summary>The first enabled camera of the active game objects tagged "MainCamera".</summary>
        public static Camera mainCamera {
            get {
                foreach (GameObject tagged in GameObject.FindGameObjectsWithTag("MainCamera")) {
                    Camera camera = tagged.camera;
                    if (camera && camera.enabled)
                        return camera;
                }
                return null;
            }
        }
        public static Camera FindMainCamera() => mainCamera;
        /// <summary>The camera that is currently rendering.</summary>
        public static extern Camera current { [MethodImpl(InternalCall)] get; }
        public static extern Camera[] allCameras { [MethodImpl(InternalCall)] get; }
        public float GetScreenWidth() => INTERNAL_CALL_GetScreenWidth(this);
        public float GetScreenHeight() => INTERNAL_CALL_GetScreenHeight(this);

        public void DoClear() => INTERNAL_CALL_DoClear(this);
        /// <summary>Renders the camera immediately, in addition to its regular rendering.</summary>
        public void Render() => INTERNAL_CALL_Render(this);
        public void RenderWithShader(Shader shader, string replacementTag) =>
            INTERNAL_CALL_RenderWithShader(this, shader, replacementTag);
        public void SetReplacementShader(Shader shader, string replacementTag) =>
            INTERNAL_CALL_SetReplacementShader(this, shader, replacementTag);
        public void ResetReplacementShader() => INTERNAL_CALL_ResetReplacementShader(this);
        /// <summary>Like Render, but leaves the target and the viewport set.</summary>
        public void RenderDontRestore() => INTERNAL_CALL_RenderDontRestore(this);
        public static void SetupCurrent(Camera camera) => INTERNAL_CALL_SetupCurrent(camera);

        /// <summary>Always returns false: this device has no cube maps.</summary>
        public bool RenderToCubemap(Cubemap cubemap) => RenderToCubemap(cubemap, AllFaces);
        public bool RenderToCubemap(Cubemap cubemap, int faceMask) =>
            Internal_RenderToCubemapTexture(cubemap, faceMask);
        public bool RenderToCubemap(RenderTexture cubemap) => RenderToCubemap(cubemap, AllFaces);
        public bool RenderToCubemap(RenderTexture cubemap, int faceMask) =>
            Internal_RenderToCubemapRT(cubemap, faceMask);
        private bool Internal_RenderToCubemapRT(RenderTexture cubemap, int faceMask) =>
            INTERNAL_CALL_Internal_RenderToCubemapRT(this, cubemap, faceMask);
        private bool Internal_RenderToCubemapTexture(Cubemap cubemap, int faceMask) =>
            INTERNAL_CALL_Internal_RenderToCubemapTexture(this, cubemap, faceMask);

        /// <summary>The culling distance of each of the 32 layers; 0 uses the far clip plane.</summary>
        public extern float[] layerCullDistances {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public void CopyFrom(Camera other) => INTERNAL_CALL_CopyFrom(this, other);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ResetWorldToCameraMatrix(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ResetProjectionMatrix(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ResetAspect(Camera self);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_WorldToScreenPoint(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_WorldToViewportPoint(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_ViewportToWorldPoint(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_ScreenToWorldPoint(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_ScreenToViewportPoint(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_ViewportToScreenPoint(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Ray INTERNAL_CALL_ViewportPointToRay(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern Ray INTERNAL_CALL_ScreenPointToRay(Camera self, ref Vector3 position);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetScreenWidth(Camera self);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetScreenHeight(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DoClear(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Render(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RenderWithShader(
            Camera self, Shader shader, string replacementTag);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetReplacementShader(
            Camera self, Shader shader, string replacementTag);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ResetReplacementShader(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RenderDontRestore(Camera self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetupCurrent(Camera camera);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_RenderToCubemapRT(
            Camera self, RenderTexture cubemap, int faceMask);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_RenderToCubemapTexture(
            Camera self, Cubemap cubemap, int faceMask);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CopyFrom(Camera self, Camera other);
    }
}
