using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Makes the game object's camera draw the GUI elements.</summary>
    public class GUILayer : Behaviour {
        /// <summary>The element under a point of the screen, or null.</summary>
        public GUIElement HitTest(Vector3 screenPosition) => INTERNAL_CALL_HitTest(this, ref screenPosition);

        [MethodImpl(InternalCall)]
        private static extern GUIElement INTERNAL_CALL_HitTest(GUILayer self, ref Vector3 screenPosition);
    }
}
