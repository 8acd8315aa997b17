using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>Told to scripts when their character runs into a collider.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class ControllerColliderHit {
        // Filled by the engine, by their place.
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
        /// <summary>Set it to push the collider's body along.</summary>
        public bool push { get { return m_Push; } set { m_Push = value; } }
    }
}
