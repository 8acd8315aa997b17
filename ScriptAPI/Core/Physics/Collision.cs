using System.Collections;
using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>
    /// Told to scripts when something runs into their game object: the other side, and where it touched.
    /// Enumerating a collision gives its contacts.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class Collision : IEnumerable {
        // Filled by the engine, by their place.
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
