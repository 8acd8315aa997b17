using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class GUIUtility {
        /// <summary>Whether a GUI element claimed the mouse in this event.</summary>
        public static bool mouseConsumed {
            get { return INTERNAL_CALL_GetMouseUsed(); }
            set { INTERNAL_CALL_SetMouseUsed(value); }
        }

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetMouseUsed();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetMouseUsed(bool value);
    }
}
