using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Where a ray hit a collider.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct RaycastHit {
        // The engine relies on the order of these fields.
        private Vector3 m_Point;
        private Vector3 m_Normal;
        private int m_TriangleIndex;
        private float m_Distance;
        private Vector2 m_UV;
        private Collider m_Collider;

        public Vector3 point { get { return m_Point; } set { m_Point = value; } }
        public Vector3 normal { get { return m_Normal; } set { m_Normal = value; } }
        /// <summary>The weights of the triangle's three corners, which add up to 1.</summary>
        public Vector3 barycentricCoordinate {
            get { return new Vector3(1 - (m_UV.x + m_UV.y), m_UV.x, m_UV.y); }
            set { m_UV = value; }
        }
        public float distance { get { return m_Distance; } set { m_Distance = value; } }
        /// <summary>Which triangle of a mesh was hit.</summary>
        public int triangleIndex => m_TriangleIndex;
        public Vector2 textureCoord => TexCoord(0);
        public Vector2 textureCoord2 => TexCoord(1);
        public Vector2 lightmapCoord => TexCoord(1);
        public Collider collider => m_Collider;
        public Rigidbody rigidbody => collider ? collider.attachedRigidbody : null;
        /// <summary>
        /// The transform of the rigid body, which may be an ancestor, or else of the collider.
        /// </summary>
        public Transform transform {
            get {
                Rigidbody body = rigidbody;
                return body ? body.transform : collider ? collider.transform : null;
            }
        }

        private Vector2 TexCoord(int channel) {
            Vector2 result;
            CalculateRaycastTexCoord(out result, m_Collider, m_UV, m_Point, m_TriangleIndex, channel);
            return result;
        }
        private static void CalculateRaycastTexCoord(out Vector2 result, Collider collider, Vector2 uv,
                                                     Vector3 point, int triangle, int channel) =>
            INTERNAL_CALL_CalculateRaycastTexCoord(out result, collider, ref uv, ref point, triangle,
                                                   channel);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CalculateRaycastTexCoord(
            out Vector2 result, Collider collider, ref Vector2 uv, ref Vector3 point, int triangle,
            int channel);
    }
}
