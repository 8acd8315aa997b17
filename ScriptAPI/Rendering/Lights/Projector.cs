using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Projects a material onto the objects in its frustum.</summary>
    public class Projector : Behaviour {
        public extern float nearClipPlane { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float farClipPlane { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float fieldOfView { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float aspectRatio { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public bool isOrthographic { get { return orthographic; } set { orthographic = value; } }
        public extern bool orthographic { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float orthographicSize {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public float orthoSize { get { return orthographicSize; } set { orthographicSize = value; } }
        public extern int ignoreLayers { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Material material { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
    }
}
