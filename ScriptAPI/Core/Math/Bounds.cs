using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>An axis-aligned box, given by its centre and its half size.</summary>
    public struct Bounds {
        private Vector3 m_Center;
        private Vector3 m_Extents;

        public Bounds(Vector3 center, Vector3 size) {
            m_Center = center;
            m_Extents = size * 0.5f;
        }

        public Vector3 center { get { return m_Center; } set { m_Center = value; } }
        public Vector3 extents { get { return m_Extents; } set { m_Extents = value; } }
        public Vector3 size { get { return extents * 2; } set { extents = value * 0.5f; } }
        public Vector3 min { get { return center - extents; } set { SetCorners(value, max); } }
        public Vector3 max { get { return center + extents; } set { SetCorners(min, value); } }

        public void SetCorners(Vector3 min, Vector3 max) {
            extents = (max - min) * 0.5f;
            center = min + extents;
        }

        public void GrowToInclude(Vector3 point) =>
            SetCorners(Vector3.Min(min, point), Vector3.Max(max, point));
        public void GrowToInclude(Bounds other) {
            GrowToInclude(other.min);
            GrowToInclude(other.max);
        }

        /// <summary>Makes the box larger by the amount, half of it on each side.</summary>
        public void Inflate(float amount) => Inflate(new Vector3(amount, amount, amount));
        public void Inflate(Vector3 amount) { extents += amount * 0.5f; }

        /// <summary>Boxes that only touch count as overlapping.</summary>
        public bool Overlaps(Bounds other) {
            Vector3 min = this.min, max = this.max, otherMin = other.min, otherMax = other.max;
            return min.x <= otherMax.x && max.x >= otherMin.x && min.y <= otherMax.y && max.y >= otherMin.y &&
                   min.z <= otherMax.z && max.z >= otherMin.z;
        }

        public bool Contains(Vector3 point) => Internal_Contains(this, point);

        /// <summary>The squared distance from the point to the box, 0 inside.</summary>
        public float SqrDistance(Vector3 point) => Internal_SqrDistance(this, point);

        public bool IntersectRay(Ray ray) {
            float distance;
            return IntersectRay(ray, out distance);
        }

        /// <summary>The distance to where the ray enters the box: negative when it starts inside.</summary>
        public bool IntersectRay(Ray ray, out float distance) =>
            Internal_IntersectRay(ref ray, ref this, out distance);

        public override string ToString() => Text.Format("center {0}, extents {1}", center, extents);

        private static bool Internal_Contains(Bounds m, Vector3 point) =>
            INTERNAL_CALL_Internal_Contains(ref m, ref point);
        private static float Internal_SqrDistance(Bounds m, Vector3 point) =>
            INTERNAL_CALL_Internal_SqrDistance(ref m, ref point);
        private static bool Internal_IntersectRay(ref Ray ray, ref Bounds bounds, out float distance) =>
            INTERNAL_CALL_Internal_IntersectRay(ref ray, ref bounds, out distance);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_Contains(ref Bounds m, ref Vector3 point);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Internal_SqrDistance(ref Bounds m, ref Vector3 point);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_IntersectRay(
            ref Ray ray, ref Bounds bounds, out float distance);
    }
}
