using System;

namespace OrvelEngine {
    /// <summary>Builds one mesh from many, each of which becomes a sub-mesh.</summary>
    public class CombinedMeshBuilder {
        /// <summary>The most that a mesh accepts.</summary>
        internal const int MaxVertexCount = 65000;

        /// <summary>A sub-mesh, as drawn with one material of one renderer.</summary>
        public struct MeshInstance {
            public Mesh mesh;
            public Renderer renderer;
            public int subMeshIndex;
            /// <summary>From the mesh's space into the combined mesh's.</summary>
            public Matrix4x4 transform;
        }

        /// <summary>
        /// Returns the combined mesh once for each instance whose mesh still exists, followed by nulls.
        /// All are null if the instances have more vertices than one mesh can hold.
        /// </summary>
        public static Mesh[] Build(MeshInstance[] instances, string meshName, bool useStrips) {
            var result = new Mesh[instances.Length];
            MeshInstance[] live = Array.FindAll(instances, instance => instance.mesh);
            long vertexCount = 0;
            foreach (MeshInstance instance in live)
                vertexCount += instance.mesh.vertexCount;
            if (vertexCount > MaxVertexCount) {
                Debug.LogAsError(Text.Format("The combined mesh {0} would have {1} vertices; a mesh may have {2}.",
                                             meshName, vertexCount, MaxVertexCount));
                return result;
            }
            useStrips = useStrips && Array.TrueForAll(live, HasStrip);

            var combined = new Mesh { name = meshName };
            CopyChannels(live, (int)vertexCount, combined);
            combined.subMeshCount = live.Length;

            int firstVertex = 0;
            for (int part = 0; part < live.Length; ++part) {
                Mesh mesh = live[part].mesh;
                int[] indices = useStrips ? mesh.GetTriangleStrip(live[part].subMeshIndex)
                                          : mesh.GetTriangles(live[part].subMeshIndex);
                if (IsMirrored(live[part].transform))
                    indices = ReverseWinding(indices, useStrips);
                for (int i = 0; i < indices.Length; ++i)
                    indices[i] += firstVertex;
                firstVertex += mesh.vertexCount;
                combined.SetTrianglesDontRebuildCollisionTriangles(indices, useStrips, part);
                result[part] = combined;
            }
            return result;
        }

        private static bool HasStrip(MeshInstance instance) =>
            instance.mesh.HasStrips(instance.subMeshIndex) &&
            instance.mesh.GetTriangleStrip(instance.subMeshIndex).Length > 0;

        private static bool IsMirrored(Matrix4x4 transform) {
            Vector3 x = transform.TransformDirection(Vector3.axisX);
            Vector3 y = transform.TransformDirection(Vector3.axisY);
            return Vector3.Dot(Vector3.Cross(x, y), transform.TransformDirection(Vector3.axisZ)) < 0;
        }

        private static int[] ReverseWinding(int[] indices, bool isStrip) {
            if (!isStrip) {
                for (int i = 0; i < indices.Length; i += 3)
                    Array.Reverse(indices, i, 3);
                return indices;
            }
            // The winding alternates along a strip, so one degenerate triangle in front reverses all others.
            var shifted = new int[indices.Length + 1];
            shifted[0] = indices[0];
            indices.CopyTo(shifted, 1);
            return shifted;
        }

        private static void CopyChannels(MeshInstance[] live, int total, Mesh combined) {
            bool hasNormals = false, hasUV2 = false, hasColors = false;
            foreach (MeshInstance instance in live) {
                hasNormals |= instance.mesh.normals.Length > 0;
                hasUV2 |= instance.mesh.uv2.Length > 0;
                hasColors |= instance.mesh.colors.Length > 0;
            }

            var vertices = new Vector3[total];
            var normals = new Vector3[hasNormals ? total : 0];
            var tangents = new Vector4[total];
            var uv = new Vector2[total];
            var uv2 = new Vector2[hasUV2 ? total : 0];
            var colors = new Color[hasColors ? total : 0];

            int nextVertex = 0, nextNormal = 0, nextTangent = 0, nextUV = 0, nextUV2 = 0, nextColor = 0;
            foreach (MeshInstance instance in live) {
                Mesh mesh = instance.mesh;
                int count = mesh.vertexCount;
                // The inverse transpose keeps normals perpendicular under non-uniform scale.
                Matrix4x4 normalTransform = instance.transform.inverse.transposed;
                CopyVertices(count, mesh.vertices, vertices, ref nextVertex, instance.transform);
                if (hasNormals)
                    CopyNormals(count, mesh.normals, normals, ref nextNormal, normalTransform);
                CopyTangents(count, mesh.tangents, tangents, ref nextTangent, normalTransform);
                CopyUVs(count, mesh.uv, uv, ref nextUV);
                if (hasUV2)
                    CopyUVs(count, mesh.uv2.Length > 0 ? mesh.uv2 : mesh.uv, uv2, ref nextUV2);
                if (hasColors)
                    CopyColors(count, mesh.colors, colors, ref nextColor);
            }

            combined.vertices = vertices;
            combined.normals = normals;
            combined.colors = colors;
            combined.uv = uv;
            combined.uv2 = uv2;
            combined.tangents = tangents;
        }

        /// <summary>
        /// Writes one mesh's positions at the offset and advances it by vertexCount, as all Copy methods do.
        /// </summary>
        public static void CopyVertices(int vertexCount, Vector3[] source, Vector3[] destination,
                                        ref int offset, Matrix4x4 transform) =>
            Copy(vertexCount, source, destination, ref offset, transform.TransformPoint, Vector3.zero);

        /// <summary>Vertices without a normal get one that points up.</summary>
        public static void CopyNormals(int vertexCount, Vector3[] source, Vector3[] destination,
                                       ref int offset, Matrix4x4 normalTransform) =>
            Copy(vertexCount, source, destination, ref offset,
                 normal => normalTransform.TransformDirection(normal).normalizedCopy, Vector3.axisY);

        public static void CopyTangents(int vertexCount, Vector4[] source, Vector4[] destination,
                                        ref int offset, Matrix4x4 normalTransform) =>
            Copy(vertexCount, source, destination, ref offset,
                 tangent => TransformTangent(normalTransform, tangent), new Vector4());

        public static void CopyUVs(int vertexCount, Vector2[] source, Vector2[] destination,
                                   ref int offset) =>
            Copy(vertexCount, source, destination, ref offset, uv => uv, new Vector2());

        /// <summary>Vertices without a colour become white.</summary>
        public static void CopyColors(int vertexCount, Color[] source, Color[] destination, ref int offset) =>
            Copy(vertexCount, source, destination, ref offset, color => color, Color.white);

        private static void Copy<T>(int vertexCount, T[] source, T[] destination, ref int offset,
                                    Func<T, T> convert, T missing) {
            for (int i = 0; i < vertexCount; ++i)
                destination[offset + i] = i < source.Length ? convert(source[i]) : missing;
            offset += vertexCount;
        }

        private static Vector4 TransformTangent(Matrix4x4 transform, Vector4 tangent) {
            Vector4 turned = transform.TransformDirection(tangent).normalizedCopy;
            turned.w = tangent.w;
            return turned;
        }
    }
}
