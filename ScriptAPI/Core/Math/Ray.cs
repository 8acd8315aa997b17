namespace OrvelEngine {
    /// <summary>A half line; its direction is kept at length 1.</summary>
    public struct Ray {
        private Vector3 m_Origin;
        private Vector3 m_Direction;

        public Ray(Vector3 origin, Vector3 direction) {
            m_Origin = origin;
            m_Direction = direction.normalizedCopy;
        }

        public Vector3 origin { get { return m_Origin; } set { m_Origin = value; } }
        public Vector3 direction { get { return m_Direction; } set { m_Direction = value.normalizedCopy; } }

        public Vector3 PointAt(float distance) => origin + direction * distance;

        public override string ToString() => Text.Format("origin {0}, direction {1}", origin, direction);
    }
}
