using System;

namespace OrvelEngine {
    /// <summary>Builds one mesh of many, each of which becomes a part of it.</summary>
    public class CombinedMeshBuilder {
        /// <summary>A part of a mesh, as drawn with one material of one renderer.</summary>
        public struct MeshInstance {
            public Mesh mesh;
            public Renderer renderer;
            public int materialSlot;
            public int subMeshIndex;
            /// <summary>Into the space of the combined mesh.</summary>
            public Matrix4x4 transform;
        }

        /// <summary>
        /// Gives the combined mesh once for each instance that still has its mesh, then nulls.
        /// </summary>
        public static Mesh[] Build(MeshInstance[] instances, string meshName, bool useStrips) {
            var result = new Mesh[instances.Length];
            MeshInstance[] live = Array.FindAll(instances, instance => instance.mesh);
            useStrips = useStrips && Array.TrueForAll(live, HasStrip);

            var combined = new Mesh { name = meshName };
            CopyChannels(live, combined);
            combined.subMeshCount = live.Length;

            int firstVertex = 0;
            for (int part = 0; part < live.Length; ++part) {
                Mesh mesh = live[part].mesh;
                int[] indices = useStrips ? mesh.GetTriangleStrip(live[part].subMeshIndex)
                                          : mesh.GetTriangles(live[part].subMeshIndex);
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

        private static void CopyChannels(MeshInstance[] live, Mesh combined) {
            int total = 0;
            bool hasNormals = false, hasUV2 = false, hasColors = false;
            foreach (MeshInstance instance in live) {
                total += instance.mesh.vertexCount;
                hasNormals |= instance.mesh.normals.Length > 0;
                hasUV2 |= instance.mesh.uv2.Length > 0;
                hasColors |= instance.mesh.colors.Length > 0;
            }

            var vertices = new Vector3[total];
            var normals = Filled(hasNormals ? total : 0, Vector3.axisY);
            var tangents = new Vector4[total];
            var uv = new Vector2[total];
            var uv2 = new Vector2[hasUV2 ? total : 0];
            var colors = Filled(hasColors ? total : 0, Color.white);

            int first = 0;
            foreach (MeshInstance instance in live) {
                Mesh mesh = instance.mesh;
                int count = mesh.vertexCount;
                // Keeps normals upright on surfaces that are scaled unevenly.
                Matrix4x4 normalTransform = instance.transform.inverse.transposed;
                Copy(count, mesh.vertices, vertices, first, instance.transform.TransformPoint);
                if (hasNormals)
                    Copy(count, mesh.normals, normals, first, n =>
                        normalTransform.TransformDirection(n).normalizedCopy);
                Copy(count, mesh.tangents, tangents, first, t => TransformTangent(normalTransform, t));
                Copy(count, mesh.uv, uv, first, t => t);
                if (hasUV2)
                    Copy(count, mesh.uv2.Length > 0 ? mesh.uv2 : mesh.uv, uv2, first, t => t);
                if (hasColors)
                    Copy(count, mesh.colors, colors, first, c => c);
                first += count;
            }

            combined.vertices = vertices;
            combined.normals = normals;
            combined.colors = colors;
            combined.uv = uv;
            combined.uv2 = uv2;
            combined.tangents = tangents;
        }

        private static T[] Filled<T>(int count, T value) {
            var array = new T[count];
            for (int i = 0; i < count; ++i)
                array[i] = value;
            return array;
        }

        // A mesh may lack the channel, or have less of it than vertices.
        private static void Copy<T>(int count, T[] source, T[] destination, int first, Func<T, T> transform) {
            for (int i = 0; i < Math.Min(count, source.Length); ++i)
                destination[first + i] = transform(source[i]);
        }

        private static Vector4 TransformTangent(Matrix4x4 transform, Vector4 tangent) {
            Vector4 turned = transform.TransformDirection(tangent).normalizedCopy;
            turned.w = tangent.w;
            return turned;
        }
    }
}
