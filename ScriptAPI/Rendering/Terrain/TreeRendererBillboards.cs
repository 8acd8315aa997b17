using System;
using System.Collections.Generic;
using BillboardState = OrvelEngine.TreeCluster.BillboardState;

namespace OrvelEngine {
    // Billboards stand in for distant trees: one cached mesh for each distant cluster, and one rebuilt every
    // frame for the remaining trees. All four vertices of a billboard lie at its centre and a vertex program
    // moves them apart. This device has no vertex programs, so it never draws billboards.
    internal sealed partial class TreeRenderer {
        private const string CameraRight = "_CameraRight";
        private const string CameraUp = "_CameraUp";
        private const string CameraPosition = "_CameraPosition";
        private const string TreeDistance = "_TreeDistance";

        private Mesh nearBillboardMesh;
        private List<TreeCluster> visibleClusters = new List<TreeCluster>();
        private List<TreeCluster> clustersBefore;

        public Texture billboardTexture => atlas == null ? null : atlas.texture;

        public void ClearClusterBillboards() {
            foreach (TreeCluster cluster in visibleClusters) {
                if (cluster.billboardState != BillboardState.None)
                    cluster.ReleaseBillboard();
            }
            visibleClusters.Clear();
            Object.DestroyImmediate(nearBillboardMesh);
            nearBillboardMesh = null;
        }

        // Clusters that are not marked as used between Begin and End lose their billboard meshes.
        private void BeginClusterBillboards() {
            foreach (TreeCluster cluster in visibleClusters) {
                if (cluster.billboardState == BillboardState.InUse)
                    cluster.billboardState = BillboardState.Kept;
            }
            clustersBefore = visibleClusters;
            visibleClusters = new List<TreeCluster>();
        }
        private void EndClusterBillboards() {
            foreach (TreeCluster cluster in clustersBefore) {
                if (cluster.billboardState == BillboardState.Kept)
                    cluster.ReleaseBillboard();
            }
        }

        private void UseClusterBillboard(TreeCluster leaf) {
            if (leaf.billboardState == BillboardState.None) {
                leaf.billboardMesh = new Mesh { name = "Tree cluster", hideFlags = HideFlags.Kept };
                BuildBillboardMesh(leaf.billboardMesh, leaf.instances, false);
                leaf.sortedCell = -1;
            }
            leaf.billboardState = BillboardState.InUse;
            visibleClusters.Add(leaf);
        }

        // Farthest first, as seen from one of the cells around the cluster.
        private static void SortClusterBillboard(TreeCluster leaf, int cell) {
            var order = new int[leaf.instances.Length];
            for (int i = 0; i < order.Length; ++i)
                order[i] = i;
            if (cell != BoundsViewCell.Inside) {
                Vector3 towardsCamera = BoundsViewCell.directions[cell];
                float[] nearness = Array.ConvertAll(leaf.instances, tree =>
                    Vector3.Dot(tree.position, towardsCamera));
                Array.Sort(nearness, order);
            }
            leaf.billboardMesh.triangles = BillboardTriangles(order);
        }

        internal static int[] BillboardTriangles(int[] order) {
            var triangles = new int[order.Length * 6];
            for (int i = 0; i < order.Length; ++i) {
                int v = order[i] * 4;
                new[] { v, v + 1, v + 2, v + 2, v + 1, v + 3 }.CopyTo(triangles, i * 6);
            }
            return triangles;
        }

        internal struct BillboardVertex {
            public Vector3 center;
            public Vector2 uv;
            /// <summary>From the centre, along the camera's right and up axes.</summary>
            public Vector2 offset;
        }

        /// <summary>The corners are lower left, lower right, upper left, upper right.</summary>
        internal static BillboardVertex GetBillboardVertex(int corner, Vector3 foot, Vector2 size,
                                                           Rect cell) {
            bool isRight = corner % 2 == 1, isTop = corner >= 2;
            Vector2 half = size * 0.5f;
            return new BillboardVertex {
                center = foot + new Vector3(0, half.y, 0),
                uv = new Vector2(isRight ? cell.right : cell.left, isTop ? 1 : 0),
                offset = new Vector2(isRight ? half.x : -half.x, isTop ? half.y : -half.y)
            };
        }

        private void BuildBillboardMesh(Mesh mesh, TreeInstance[] trees, bool withTriangles) {
            var vertices = new Vector3[trees.Length * 4];
            var uv = new Vector2[vertices.Length];
            var corners = new Vector2[vertices.Length];
            var colors = new Color[vertices.Length];
            for (int i = 0; i < vertices.Length; ++i) {
                TreeInstance tree = trees[i / 4];
                TreeDatabase.Prototype prototype = database.prototypes[tree.prototypeIndex];
                var size =
                    new Vector2(prototype.width * tree.widthScale, prototype.height * tree.heightScale);
                BillboardVertex vertex = GetBillboardVertex(i % 4, GetTreeWorldPosition(tree), size,
                                                            atlas.GetPrototypeRect(tree.prototypeIndex));
                vertices[i] = vertex.center;
                uv[i] = vertex.uv;
                corners[i] = vertex.offset;
                colors[i] = useLightmapColor ? tree.color * tree.lightmapColor : tree.color;
            }

            mesh.Clear();
            mesh.vertices = vertices;
            mesh.uv = uv;
            mesh.uv2 = corners;
            mesh.colors = colors;
            if (withTriangles) {
                var order = new int[trees.Length];
                for (int i = 0; i < order.Length; ++i)
                    order[i] = i;
                mesh.triangles = BillboardTriangles(order);
            }
        }

        private void DrawBillboards(TreeInstance[] trees, Camera camera, int layer) {
            MaterialPropertyBlock block = CreateBillboardProperties(camera);
            foreach (TreeCluster cluster in visibleClusters)
                DrawBillboards(cluster.billboardMesh, camera, layer, block);
            if (!atlas.supported)
                return;
            if (!nearBillboardMesh)
                nearBillboardMesh = new Mesh { hideFlags = HideFlags.Kept };
            BuildBillboardMesh(nearBillboardMesh, trees, true);
            DrawBillboards(nearBillboardMesh, camera, layer, block);
        }

        private void DrawBillboards(Mesh mesh, Camera camera, int layer, MaterialPropertyBlock block) =>
            Graphics.DrawMesh(mesh, Vector3.zero, Quaternion.identity, billboardMaterial, layer, camera, 0,
                              block);

        private MaterialPropertyBlock CreateBillboardProperties(Camera camera) {
            var axes = new CameraAxes(camera.transform);
            Vector3 eye = camera.transform.position;
            var block = new MaterialPropertyBlock();
            block.AddVector(CameraRight, axes.right);
            block.AddVector(CameraUp, axes.up);
            block.AddVector(CameraPosition, new Vector4(eye.x, eye.y, eye.z, 1));
            block.AddVector(TreeDistance, new Vector4(sqrTreeDistance, 0));
            return block;
        }
    }
}
