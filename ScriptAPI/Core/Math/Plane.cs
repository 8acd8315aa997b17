namespace OrvelEngine {
    /// <summary>A plane with a positive side, the one that its normal points to.</summary>
    public struct Plane {
        private Vector3 m_Normal;
        private float m_Distance;

        public Plane(Vector3 normal, float distance) {
            m_Normal = Vector3.Normalize(normal);
            m_Distance = distance;
        }
        public Plane(Vector3 normal, Vector3 point) {
            m_Normal = Vector3.Normalize(normal);
            m_Distance = -Vector3.Dot(m_Normal, point);
        }
        /// <summary>The plane through three points, which run clockwise when seen from the positive side.</summary>
        public Plane(Vector3 a, Vector3 b, Vector3 c) : this(Vector3.Cross(b - a, c - a), a) {}

        public void SetFromNormalAndPoint(Vector3 normal, Vector3 point) { this = new Plane(normal, point); }
        public void SetFromPoints(Vector3 a, Vector3 b, Vector3 c) { this = new Plane(a, b, c); }

        /// <summary>Expected to have length 1; the setter does not normalise it.</summary>
        public Vector3 normal { get { return m_Normal; } set { m_Normal = value; } }

        /// <summary>The signed distance of the origin from the plane.</summary>
        public float distance { get { return m_Distance; } set { m_Distance = value; } }

        public float SignedDistance(Vector3 point) => Vector3.Dot(normal, point) + distance;
        public bool IsOnPositiveSide(Vector3 point) => SignedDistance(point) > 0;

        /// <summary>A point on the plane is on neither side.</summary>
        public bool AreOnSameSide(Vector3 p0, Vector3 p1) {
            float d0 = SignedDistance(p0), d1 = SignedDistance(p1);
            return d0 > 0 && d1 > 0 || d0 < 0 && d1 < 0;
        }

        /// <summary>
        /// Returns whether the ray hits the plane. The distance is negative for a plane behind the ray, and 0 for one
        /// parallel to it.
        /// </summary>
        public bool Raycast(Ray ray, out float enter) {
            float approach = Vector3.Dot(ray.direction, normal);
            if (Mathf.NearlyEqual(approach, 0)) {
                enter = 0;
                return false;
            }
            enter = -SignedDistance(ray.origin) / approach;
            return enter > 0;
        }
    }
}
