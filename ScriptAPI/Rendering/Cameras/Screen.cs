using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The screen's size in pixels, and its display settings.</summary>
    public class Screen {
        public static extern Resolution[] resolutions { [MethodImpl(InternalCall)] get; }
        public static Resolution[] GetResolutions() => resolutions;
        public static extern Resolution currentResolution { [MethodImpl(InternalCall)] get; }
        public static void SetResolution(int width, int height, bool fullscreen) =>
            SetResolution(width, height, fullscreen, 0);
        public static void SetResolution(int width, int height, bool fullscreen, int preferredRefreshRate) =>
            INTERNAL_CALL_SetResolution(width, height, fullscreen, preferredRefreshRate);
        public static extern bool showCursor {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool lockCursor {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern int width { [MethodImpl(InternalCall)] get; }
        public static extern int height { [MethodImpl(InternalCall)] get; }
        public static extern bool fullScreen {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetResolution(int width, int height, bool fullscreen,
                                                               int preferredRefreshRate);
    }
}
