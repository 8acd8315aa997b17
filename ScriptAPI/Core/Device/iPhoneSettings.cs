using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Information about the device, and its display and location settings.</summary>
    public class iPhoneSettings {
        public static extern iPhoneScreenOrientation screenOrientation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>Whether the screen is in portrait. Setting false selects LandscapeLeft.</summary>
        public static extern bool verticalOrientation {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>Whether the screen dims after a period without input.</summary>
        public static extern bool screenCanDarken {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern string uniqueIdentifier { [MethodImpl(InternalCall)] get; }
        public static extern string name { [MethodImpl(InternalCall)] get; }
        public static extern string model { [MethodImpl(InternalCall)] get; }
        public static extern string systemName { [MethodImpl(InternalCall)] get; }
        public static extern string systemVersion { [MethodImpl(InternalCall)] get; }
        public static extern iPhoneGeneration generation { [MethodImpl(InternalCall)] get; }
        public static extern iPhoneNetworkReachability internetReachability {
            [MethodImpl(InternalCall)] get;
        }
        public static extern LocationServiceStatus locationServiceStatus { [MethodImpl(InternalCall)] get; }
        public static extern bool locationServiceEnabledByUser { [MethodImpl(InternalCall)] get; }
        public static extern bool hideBatchedGeometry {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int dynamicDrawCallBatchingThreshold {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        public static void StartLocationServiceUpdates() => StartLocationServiceUpdates(10);
        public static void StartLocationServiceUpdates(float desiredAccuracyInMeters) =>
            StartLocationServiceUpdates(desiredAccuracyInMeters, 10);
        public static void StartLocationServiceUpdates(float desiredAccuracyInMeters,
                                                       float updateDistanceInMeters) =>
            INTERNAL_CALL_StartLocationServiceUpdates(desiredAccuracyInMeters, updateDistanceInMeters);
        public static void StopLocationServiceUpdates() => INTERNAL_CALL_StopLocationServiceUpdates();

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_StartLocationServiceUpdates(
            float desiredAccuracyInMeters, float updateDistanceInMeters);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_StopLocationServiceUpdates();
    }
}
