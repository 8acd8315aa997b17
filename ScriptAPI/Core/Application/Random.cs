using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Random numbers from one generator that all scripts share. The same seed gives the same sequence.
    /// </summary>
    public class Random {
        /// <summary>
        /// Seeds that lie close together, such as the numbers of levels, begin with nearly the same number.
        /// </summary>
        public static extern int seed { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        /// <summary>A random number from 0 to 1, inclusive.</summary>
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

        /// <summary>Returns a random number from min to max, inclusive.</summary>
        public static float Range(float min, float max) => INTERNAL_CALL_Range(min, max);
        /// <summary>Returns a random integer from min, inclusive, to max, exclusive.</summary>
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
