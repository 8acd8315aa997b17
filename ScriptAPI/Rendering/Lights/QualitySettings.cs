using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The trade-off between speed and image quality. The other properties belong to the current quality
    /// level.
    /// </summary>
    public class QualitySettings {
        public static extern QualityLevel currentLevel {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static void IncreaseLevel() => INTERNAL_CALL_IncreaseLevel();
        public static void DecreaseLevel() => INTERNAL_CALL_DecreaseLevel();
        public static extern int pixelLightCount {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int shadowCascades {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern float shadowDistance {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool softVegetation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_IncreaseLevel();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DecreaseLevel();
    }
}
