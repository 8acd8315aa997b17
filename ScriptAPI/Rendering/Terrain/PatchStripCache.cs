namespace OrvelEngine {
    /// <summary>
    /// The triangles that all patches of a heightmap share. A patch is a square of vertices, numbered along z
    /// first. Where its neighbour is drawn coarser, every other vertex of that side is left out, so that no
    /// cracks open. The mask has a bit for each side that keeps its vertices: low x, high x, high z, low z.
    /// </summary>
    internal sealed class PatchStripCache {
        public const int LowX = 1, HighX = 2, HighZ = 4, LowZ = 8;

        // The triangles of each corner's two by two quads, without the innermost quad. Each pair of digits is
        // a vertex, counted inwards from the border along x and z. Indexed by corner, then by which sides
        // keep their vertices: none, x, z, both.
        private static readonly string[,] cornerTriangles = {
            { "110212 201121 110002 112000", "110112 120102 110001 201121 112000",
              "201021 211011 121102 110002 001110", "110112 120102 100011 110001 201021 211011" },
            { "021112 112021 001102 201100", "011102 021112 001101 112021 201100",
              "102011 112021 111202 001102 110010", "011102 021112 001001 011011 102011 112021" },
            { "021112 112021 001102 201100", "120211 110201 001101 112021 201100",
              "211120 201110 111202 001102 110010", "120211 110201 110110 100100 211120 201110" },
            { "110212 201121 110002 112000", "021201 011211 110001 201121 112000",
              "112110 102120 121102 110002 001110", "112110 102120 011100 001110 021201 011211" }
        };

        private readonly ushort[][] strips = new ushort[16][];
        private readonly int patchSize;

        /// <summary>
        /// The size is the number of vertices along one side: 5, 9, 17 and so on, up to 256.
        /// </summary>
        public PatchStripCache(int patchSize) { this.patchSize = patchSize; }

        public ushort[] GetStrip(int edgeMask) {
            if (strips[edgeMask] == null)
                strips[edgeMask] = BuildStrip(BuildTriangles(edgeMask));
            return strips[edgeMask];
        }

        // The temporary mesh is used only for its stripifier.
        private ushort[] BuildStrip(int[] triangles) {
            var mesh = new Mesh { vertices = new Vector3[patchSize * patchSize], triangles = triangles };
            mesh.Optimize();
            int[] indices = mesh.GetTriangleStrip(0);
            Object.DestroyImmediate(mesh);

            var strip = new ushort[indices.Length];
            for (int i = 0; i < strip.Length; ++i)
                strip[i] = (ushort)indices[i];
            return strip;
        }

        public int[] BuildTriangles(int edgeMask) {
            var indices = new int[patchSize * patchSize * 6];
            int count = 0;
            for (int column = 1; column < patchSize - 2; ++column) {
                for (int row = 1; row < patchSize - 2; ++row) {
                    count = AddTriangle(indices, count, V(row, column), V(row, column + 1),
                                        V(row + 1, column + 1));
                    count = AddTriangle(indices, count, V(row, column), V(row + 1, column + 1),
                                        V(row + 1, column));
                }
            }
            for (int edge = 0; edge < 4; ++edge)
                count = AddEdge(indices, count, edge, edgeMask);
            for (int corner = 0; corner < 4; ++corner)
                count = AddCorner(indices, count, corner, edgeMask);
            System.Array.Resize(ref indices, count);
            return indices;
        }

        private int V(int row, int column) => row * patchSize + column;

        private static int AddTriangle(int[] indices, int count, int a, int b, int c) {
            indices[count] = a;
            indices[count + 1] = b;
            indices[count + 2] = c;
            return count + 3;
        }

        private int AddQuad(int[] indices, int count, int row, int column) {
            count = AddTriangle(indices, count, V(row + 1, column), V(row, column), V(row + 1, column + 1));
            return AddTriangle(indices, count, V(row + 1, column + 1), V(row, column), V(row, column + 1));
        }

        private int AddEdge(int[] indices, int count, int edge, int edgeMask) {
            int last = patchSize - 1;
            bool keepsVertices = (edgeMask & 1 << edge) != 0;
            for (int k = 2; k < last - 2; k += keepsVertices ? 1 : 2) {
                if (keepsVertices) {
                    count = edge == 0   ? AddQuad(indices, count, 0, k)
                            : edge == 1 ? AddQuad(indices, count, last - 1, k)
                            : edge == 2 ? AddQuad(indices, count, k, last - 1)
                                        : AddQuad(indices, count, k, 0);
                    continue;
                }
                switch (edge) {
                    case 0:
                        count = AddTriangle(indices, count, V(1, k), V(0, k), V(1, k + 1));
                        count = AddTriangle(indices, count, V(0, k), V(0, k + 2), V(1, k + 1));
                        count = AddTriangle(indices, count, V(0, k + 2), V(1, k + 2), V(1, k + 1));
                        break;
                    case 1:
                        count = AddTriangle(indices, count, V(last - 1, k), V(last - 1, k + 1), V(last, k));
                        count = AddTriangle(indices, count, V(last, k), V(last - 1, k + 1), V(last, k + 2));
                        count = AddTriangle(indices, count, V(last, k + 2), V(last - 1, k + 1),
                                            V(last - 1, k + 2));
                        break;
                    case 2:
                        count = AddTriangle(indices, count, V(k, last), V(k + 1, last - 1), V(k, last - 1));
                        count = AddTriangle(indices, count, V(k + 1, last - 1), V(k, last), V(k + 2, last));
                        count = AddTriangle(indices, count, V(k + 2, last), V(k + 2, last - 1),
                                            V(k + 1, last - 1));
                        break;
                    default:
                        count = AddTriangle(indices, count, V(k, 0), V(k, 1), V(k + 1, 1));
                        count = AddTriangle(indices, count, V(k + 1, 1), V(k + 2, 0), V(k, 0));
                        count = AddTriangle(indices, count, V(k + 2, 0), V(k + 1, 1), V(k + 2, 1));
                        break;
                }
            }
            return count;
        }

        private int AddCorner(int[] indices, int count, int corner, int edgeMask) {
            bool isLowX = (corner & 1) == 0, isLowZ = (corner & 2) == 0;
            bool keepsX = (edgeMask & (isLowX ? LowX : HighX)) != 0;
            bool keepsZ = (edgeMask & (isLowZ ? LowZ : HighZ)) != 0;
            string triangles = cornerTriangles[corner, (keepsX ? 1 : 0) + (keepsZ ? 2 : 0)];
            foreach (string triangle in triangles.Split(' ')) {
                for (int i = 0; i < triangle.Length; i += 2) {
                    int fromX = triangle[i] - '0', fromZ = triangle[i + 1] - '0';
                    indices[count++] =
                        V(isLowX ? fromX : patchSize - 1 - fromX, isLowZ ? fromZ : patchSize - 1 - fromZ);
                }
            }
            return count;
        }
    }
}
