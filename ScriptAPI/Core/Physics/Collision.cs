using System.Collections;
using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>
    /// The argument of the collision messages: the other side and the contact points. Enumerating a collision
    /// yields its contacts.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class Collision : IEnumerable {
        // The engine relies on the order of these fields.
        private Vector3 m_RelativeVelocity;
        private Rigidbody m_Rigidbody;
        private Collider m_Collider;
        private ContactPoint[] m_Contacts;

        public Vector3 relativeVelocity => m_RelativeVelocity;
        /// <summary>Null when the other side is not moved by physics.</summary>
        public Rigidbody rigidbody => m_Rigidbody;
        public Collider collider => m_Collider;
        public Transform transform => legacyOther.transform;
        public GameObject gameObject => legacyOther.gameObject;
        public ContactPoint[] contacts => m_Contacts;
        public IEnumerator GetEnumerator() => m_Contacts.GetEnumerator();

        // Older names.
        public Vector3 legacyRelativeVelocity => m_RelativeVelocity;
        public Vector3 legacyZeroVector => Vector3.zero;
        public Component legacyOther => rigidbody ? (Component)rigidbody : collider;
    }
}
