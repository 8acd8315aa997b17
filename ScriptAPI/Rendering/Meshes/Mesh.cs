using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Vertices and the triangles between them. Array properties return copies: assign them back to apply
    /// changes. Set the vertices first, because the other vertex arrays must have the same length.
    /// </summary>
    public class Mesh : Object {
        public Mesh() { Internal_Create(this); }
        public void Clear() => INTERNAL_CALL_Clear(this);

        /// <summary>
        /// The first vertices also set the bounds. After a change call RecalculateBounds, or else the mesh may vanish
        /// while it is in view.
        /// </summary>
        public extern Vector3[] vertices { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector3[] normals { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// The direction of the texture's x axis on the surface; w is the sign of its y axis.
        /// </summary>
        public extern Vector4[] tangents { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector2[] uv { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Vector2[] uv2 { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public Vector2[] uv1 { get { return uv2; } set { uv2 = value; } }
        public extern Bounds bounds { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern Color[] colors { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public void RecalculateBounds() => INTERNAL_CALL_RecalculateBounds(this);
        public void RecalculateNormals() => INTERNAL_CALL_RecalculateNormals(this);
        public void Optimize() => INTERNAL_CALL_Optimize(this);

        /// <summary>
        /// Three indices per triangle, clockwise on its visible side. Setting this leaves a single sub-mesh.
        /// </summary>
        public extern int[] triangles { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public int[] GetTriangles(int submesh) => INTERNAL_CALL_GetTriangles(this, submesh);
        public void SetTriangles(int[] triangles, int submesh) =>
            INTERNAL_CALL_SetTriangles(this, triangles, submesh);
        public void SetTrianglesDontRebuildCollisionTriangles(int[] triangles, bool strip, int submesh) =>
            INTERNAL_CALL_SetTrianglesDontRebuildCollisionTriangles(this, triangles, strip, submesh);
        public extern int vertexCount { [MethodImpl(InternalCall)] get; }
        /// <summary>The number of sub-meshes, each of which is drawn with its own material.</summary>
        public extern int subMeshCount { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>In a strip each vertex makes a triangle with the two before it.</summary>
        public void SetTriangleStrip(int[] strip, int submesh) =>
            INTERNAL_CALL_SetTriangleStrip(this, strip, submesh);
        public int[] GetTriangleStrip(int submesh) => INTERNAL_CALL_GetTriangleStrip(this, submesh);
        public bool HasStrips(int submesh) => INTERNAL_CALL_HasStrips(this, submesh);

        public extern BoneWeight[] boneWeights {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>For each bone, from the mesh's space into the bone's.</summary>
        public extern Matrix4x4[] bindposes {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }

        private static void Internal_Create(Mesh self) => INTERNAL_CALL_Internal_Create(self);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Clear(Mesh self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RecalculateBounds(Mesh self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_RecalculateNormals(Mesh self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Optimize(Mesh self);
        [MethodImpl(InternalCall)]
        private static extern int[] INTERNAL_CALL_GetTriangles(Mesh self, int submesh);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetTriangles(Mesh self, int[] triangles, int submesh);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetTrianglesDontRebuildCollisionTriangles(
            Mesh self, int[] triangles, bool strip, int submesh);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetTriangleStrip(Mesh self, int[] strip, int submesh);
        [MethodImpl(InternalCall)]
        private static extern int[] INTERNAL_CALL_GetTriangleStrip(Mesh self, int submesh);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_HasStrips(Mesh self, int submesh);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_Create(Mesh self);
    }
}
