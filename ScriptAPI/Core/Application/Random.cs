using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>One generator for all scripts: the same seed gives the same numbers.</summary>
    public class Random {
        public static extern int seed { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        /// <summary>0 to 1, both included.</summary>
        public static extern float value { [MethodImpl(InternalCall)] get; }
        public static extern Vector3 insideUnitSphere { [MethodImpl(InternalCall)] get; }
        public static extern Vector3 onUnitSphere { [MethodImpl(InternalCall)] get; }
        public static extern Quaternion rotation { [MethodImpl(InternalCall)] get; }
        public static Vector2 insideUnitCircle {
            get {
                Vector2 point = Vector2.zero;
                GetRandomUnitCircle(ref point);
                return point;
            }
        }

        /// <summary>Between the two, both included.</summary>
        public static float Range(float min, float max) => INTERNAL_CALL_Range(min, max);
        /// <summary>From min up to, but not including, max.</summary>
        public static int Range(int min, int max) => RandomRangeInt(min, max);
        public static float RandomRange(float min, float max) => Range(min, max);
        public static int RandomRange(int min, int max) => Range(min, max);

        private static int RandomRangeInt(int min, int max) => INTERNAL_CALL_RandomRangeInt(min, max);
        private static void GetRandomUnitCircle(ref Vector2 result) =>
            INTERNAL_CALL_GetRandomUnitCircle(ref result);

        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Range(float min, float max);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_RandomRangeInt(int min, int max);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_GetRandomUnitCircle(ref Vector2 result);
    }
}
