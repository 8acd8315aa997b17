using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A texture or text that a camera's GUILayer draws flat on the screen. Positions are in pixels from the
    /// lower left; without a camera they refer to the whole screen.
    /// </summary>
    public class GUIElement : Behaviour {
        public bool HitTest(Vector3 screenPosition) => HitTest(screenPosition, null);
        public bool HitTest(Vector3 screenPosition, Camera camera) =>
            INTERNAL_CALL_HitTest(this, ref screenPosition, camera);
        public Rect GetScreenRect() => GetScreenRect(null);
        public Rect GetScreenRect(Camera camera) => INTERNAL_CALL_GetScreenRect(this, camera);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_HitTest(GUIElement self, ref Vector3 screenPosition,
                                                         Camera camera);
        [MethodImpl(InternalCall)]
        private static extern Rect INTERNAL_CALL_GetScreenRect(GUIElement self, Camera camera);
    }
}
