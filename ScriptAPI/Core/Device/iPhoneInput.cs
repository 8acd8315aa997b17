using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Touches, the accelerometer and the location. All but the location are constant within a frame.
    /// </summary>
    public class iPhoneInput {
        public static extern int touchCount { [MethodImpl(InternalCall)] get; }
        public static extern bool multiTouchEnabled {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int accelerationEventCount { [MethodImpl(InternalCall)] get; }
        /// <summary>
        /// The latest reading, in units of gravity: x points right, y up and z out of the screen of an upright phone,
        /// also while the game is in landscape. A phone that lies on a table reads (0, 0, -1).
        /// </summary>
        public static extern Vector3 acceleration { [MethodImpl(InternalCall)] get; }
        public static extern iPhoneOrientation orientation { [MethodImpl(InternalCall)] get; }
        public static extern LocationInfo lastLocation { [MethodImpl(InternalCall)] get; }

        /// <summary>Allocates a new array on every access, as does accelerationEvents.</summary>
        public static iPhoneTouch[] touches {
            get {
                var touches = new iPhoneTouch[touchCount];
                for (int i = 0; i < touches.Length; ++i)
                    touches[i] = GetTouch(i);
                return touches;
            }
        }

        /// <summary>All readings since the last frame.</summary>
        public static iPhoneAccelerationEvent[] accelerationEvents {
            get {
                var events = new iPhoneAccelerationEvent[accelerationEventCount];
                for (int i = 0; i < events.Length; ++i)
                    events[i] = GetAccelerationEvent(i);
                return events;
            }
        }

        public static iPhoneTouch GetTouch(int index) => INTERNAL_CALL_GetTouch(index);
        public static iPhoneAccelerationEvent GetAccelerationEvent(int index) =>
            INTERNAL_CALL_GetAccelerationEvent(index);

        [MethodImpl(InternalCall)]
        private static extern iPhoneTouch INTERNAL_CALL_GetTouch(int index);
        [MethodImpl(InternalCall)]
        private static extern iPhoneAccelerationEvent INTERNAL_CALL_GetAccelerationEvent(int index);
    }
}
