using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>
    /// Two characters that ran into each other. The engine never sends it: a child with a trigger that is a little
    /// larger than its character meets others.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class ControllerControllerHit {
        // The engine relies on the order of these fields.
        private CharacterController m_Controller;
        private CharacterController m_Other;
        private bool m_Push;

        public CharacterController controller => m_Controller;
        public CharacterController other => m_Other;
        public bool push { get { return m_Push; } set { m_Push = value; } }
    }
}
