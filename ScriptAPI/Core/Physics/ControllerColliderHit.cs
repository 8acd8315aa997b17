using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>The argument of OnControllerColliderHit, sent when a character hits a collider.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class ControllerColliderHit {
        // The engine relies on the order of these fields.
        private CharacterController m_Controller;
        private Collider m_Collider;
        private Vector3 m_Point;
        private Vector3 m_Normal;
        private Vector3 m_MoveDirection;
        private float m_MoveLength;
        private bool m_Push;

        public CharacterController controller => m_Controller;
        public Collider collider => m_Collider;
        public Rigidbody rigidbody => m_Collider.attachedRigidbody;
        public GameObject gameObject => m_Collider.gameObject;
        public Transform transform => m_Collider.transform;
        public Vector3 point => m_Point;
        public Vector3 normal => m_Normal;
        public Vector3 moveDirection => m_MoveDirection;
        public float moveLength => m_MoveLength;
        /// <summary>Set this to make the character push the collider's rigid body.</summary>
        public bool push { get { return m_Push; } set { m_Push = value; } }
    }
}
