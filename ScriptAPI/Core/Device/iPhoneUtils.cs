using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class iPhoneUtils {
        /// <summary>
        /// Plays a full-screen movie while the game is paused, as OnApplicationPause tells scripts. A relative path
        /// starts at the project's Raw folder.
        /// </summary>
        public static void PlayMovie(string path, Color bgColor) =>
            PlayMovie(path, bgColor, iPhoneMovieControlMode.Default);
        public static void PlayMovie(string path, Color bgColor, iPhoneMovieControlMode controlMode) =>
            PlayMovie(path, bgColor, controlMode, iPhoneMovieScalingMode.AspectFit);
        public static void PlayMovie(string path, Color bgColor, iPhoneMovieControlMode controlMode,
                                     iPhoneMovieScalingMode scalingMode) =>
            INTERNAL_CALL_PlayMovie(path, ref bgColor, controlMode, scalingMode);

        public static void PlayMovieURL(string url, Color bgColor) =>
            PlayMovieURL(url, bgColor, iPhoneMovieControlMode.Default);
        public static void PlayMovieURL(string url, Color bgColor, iPhoneMovieControlMode controlMode) =>
            PlayMovieURL(url, bgColor, controlMode, iPhoneMovieScalingMode.AspectFit);
        public static void PlayMovieURL(string url, Color bgColor, iPhoneMovieControlMode controlMode,
                                        iPhoneMovieScalingMode scalingMode) =>
            INTERNAL_CALL_PlayMovieURL(url, ref bgColor, controlMode, scalingMode);

        public static void Vibrate() => INTERNAL_CALL_Vibrate();

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PlayMovie(string path, ref Color bgColor,
                                                           iPhoneMovieControlMode controlMode,
                                                           iPhoneMovieScalingMode scalingMode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PlayMovieURL(string url, ref Color bgColor,
                                                              iPhoneMovieControlMode controlMode,
                                                              iPhoneMovieScalingMode scalingMode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Vibrate();
    }
}
