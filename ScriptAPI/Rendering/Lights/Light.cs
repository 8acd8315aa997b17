using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class Light : Behaviour {
        public extern LightType type { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Color color { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The factor applied to the colour, from 0 to 8.</summary>
        public extern float intensity { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern LightShadows shadows { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float shadowStrength { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float shadowConstantBias {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern float shadowObjectSizeBias {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>Whether the light fades with distance.</summary>
        public extern bool attenuate { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern float range { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The full cone angle of a spot light in degrees, from 1 to 179.</summary>
        public extern float spotAngle { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>The texture that the light projects.</summary>
        public extern Texture cookie { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Flare flare { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern LightRenderMode renderMode {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public extern int cullingMask { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public static extern int pixelLightCount {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        /// <summary>The active lights that shine on a layer.</summary>
        public static Light[] GetLights(LightType type, int layer) => INTERNAL_CALL_GetLights(type, layer);

        [MethodImpl(InternalCall)]
        private static extern Light[] INTERNAL_CALL_GetLights(LightType type, int layer);
    }
}
