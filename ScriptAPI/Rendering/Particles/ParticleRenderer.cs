using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class ParticleRenderer : Renderer {
        public extern ParticleRenderMode particleRenderMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float lengthScale { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float velocityScale { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float cameraVelocityScale {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float maxParticleSize {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int uvAnimationXTile { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern int uvAnimationYTile { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float uvAnimationCycles {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public int xTile { get { return uvAnimationXTile; } set { uvAnimationXTile = value; } }
        public float particleSizeLimit { get { return maxParticleSize; } set { maxParticleSize = value; } }
        public extern Rect[] uvTiles { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern AnimationCurve widthCurve {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern AnimationCurve heightCurve {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern AnimationCurve rotationCurve {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
