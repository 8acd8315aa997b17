using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The level's fog, ambient light and skybox.</summary>
    public class RenderSettings {
        public static extern bool fog { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern Color fogColor {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float fogDensity {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern Color ambientLight {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float haloStrength {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float flareStrength {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern Material skybox {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
    }
}
