using System;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>
    /// Draws one terrain's trees for one camera: near ones as meshes that sway in the wind, distant ones as
    /// billboards where the device supports them. In between, a tree is gradually flattened into its
    /// billboard.
    /// </summary>
    internal sealed partial class TreeRenderer {
        public const string WindMatrix = "_WindMatrix";
        private const string MainColor = "_Color";
        private const string Cutoff = "_Cutoff";
        private const string Scale = "_TreeScale";
        private const string LightDirection = "_TreeLightDirection";
        private const string BillboardShader = "Terrain/Trees/Billboard";

        // The largest tilts about x and z at a bend factor of 1, in degrees.
        private const float GustTiltX = 23, GustTiltZ = 22, FlutterTiltX = 5, FlutterTiltZ = 4.3f;
        public const float MaxSwayDegrees = GustTiltX + GustTiltZ + FlutterTiltX + FlutterTiltZ;

        private const int ClusterCapacity = 500;
        private const int MaxLights = 4;
        private const float SoftCutoff = 0.7f, HardCutoff = 0.525f;
        // The depth scale of a tree just before it becomes a billboard.
        private const float FlattenedDepth = 0.02f;
        // A tree's bark and its leaves.
        private const int MaterialsDrawn = 2;

        // Null when no kind of tree can be drawn.
        private readonly TreeDatabase database;
        private readonly Vector3 terrainSize;
        private readonly Vector3 terrainPosition;
        private Material billboardMaterial;
        private TreeCluster root;
        private TreeBillboardAtlas atlas;

        // Set for the current frame.
        private readonly List<TreeInstance> fullDetailTrees = new List<TreeInstance>();
        private float sqrTreeDistance;
        private float sqrBillboardStart;
        private float crossFadeLength;
        private float sqrCrossFadeEnd;
        private bool useLightmapColor;

        public TreeRenderer(TreeDatabase database, Vector3 terrainPosition) {
            if (!Array.Exists(database.prototypes, prototype => prototype.materials != null))
                return;
            this.database = database;
            this.terrainPosition = terrainPosition;
            terrainSize = database.terrainData.size;
            atlas = new TreeBillboardAtlas(database);
            ReloadBillboardShader();
            RebuildClusters();
        }

        public void Cleanup() {
            ClearClusterBillboards();
            if (atlas != null)
                atlas.Cleanup();
            Object.DestroyImmediate(billboardMaterial);
        }

        public void ReloadBillboardShader() {
            Shader shader = Shader.Find(BillboardShader);
            if (!shader)
                Debug.LogAsError("The shader " + BillboardShader +
                                 ", which draws distant trees, is missing.");
            if (billboardMaterial)
                billboardMaterial.shader = shader;
            else
                billboardMaterial =
                    new Material(shader) { hideFlags = HideFlags.EngineOwned, mainTexture = atlas.texture };
        }

        public void RebuildClusters() {
            if (database == null)
                return;
            root = database.instances == null
                       ? null
                       : TreeCluster.Build(database.instances, database.prototypes, terrainPosition,
                                           terrainSize, ClusterCapacity);
        }

        /// <summary>Inserts a tree that is already in the database.</summary>
        public void AddTree(TreeInstance instance) {
            if (database == null)
                return;
            if (root == null ||
                !root.Insert(instance, database.prototypes, terrainPosition, terrainSize, ClusterCapacity))
                RebuildClusters();
        }

        public void RemoveTrees() => RebuildClusters();

        public void Render(Camera camera, Light[] lights, float billboardStart, float treeDistance,
                           float crossFade, int maxFullDetailTrees, bool useLightmapColor, int layer) {
            if (root == null || database == null)
                return;
            if (atlas.supported != TreeBillboardAtlas.isSupportedByDevice) {
                atlas.Cleanup();
                atlas = new TreeBillboardAtlas(database);
                billboardMaterial.mainTexture = atlas.texture;
            }
            if (!atlas.supported) {
                treeDistance = billboardStart;
                crossFade = 0;
            }
            billboardStart = Mathf.Min(treeDistance, billboardStart);
            crossFadeLength = Mathf.Clamp(crossFade, 0, treeDistance - billboardStart);
            sqrBillboardStart = billboardStart * billboardStart;
            sqrTreeDistance = treeDistance * treeDistance;
            float crossFadeEnd = billboardStart + crossFadeLength;
            sqrCrossFadeEnd = crossFadeEnd * crossFadeEnd;
            if (this.useLightmapColor != useLightmapColor) {
                this.useLightmapColor = useLightmapColor;
                ClearClusterBillboards();
            }

            TreeInstance[] billboards = Cull(camera, maxFullDetailTrees);
            SetupLights(lights);
            if (atlas.supported)
                atlas.Update(camera, lights);
            DrawBillboards(billboards, camera, layer);
            DrawFullDetailTrees(camera, layer, crossFadeEnd, DrawCrossFaded);
        }

        // Fills fullDetailTrees with the near trees and returns those drawn as single billboards, farthest
        // first.
        private TreeInstance[] Cull(Camera camera, int maxFullDetailTrees) {
            fullDetailTrees.Clear();
            var billboards = new List<TreeInstance>();
            BeginClusterBillboards();
            CullCluster(root, GeometryUtility.ExtractPlanes(camera), billboards, camera.transform.position);
            EndClusterBillboards();

            fullDetailTrees.Sort();
            int surplus = fullDetailTrees.Count - Mathf.Max(maxFullDetailTrees, 0);
            if (surplus > 0) {
                billboards.AddRange(fullDetailTrees.GetRange(0, surplus));
                fullDetailTrees.RemoveRange(0, surplus);
            }
            billboards.Sort();
            return billboards.ToArray();
        }

        private void CullCluster(TreeCluster node, Plane[] planes, List<TreeInstance> billboards,
                                 Vector3 eye) {
            if (node == null || node.bounds.SqrDistance(eye) > sqrTreeDistance ||
                !GeometryUtility.TestPlanesAABB(planes, node.bounds))
                return;
            if (node.trees == null) {
                bool isPositiveNear = node.splitPlane.IsOnPositiveSide(eye);
                CullCluster(isPositiveNear ? node.negativeChild : node.positiveChild, planes, billboards,
                            eye);
                CullCluster(isPositiveNear ? node.positiveChild : node.negativeChild, planes, billboards,
                            eye);
            } else if (atlas.supported && BoundsXZSqrDistance(node.bounds, eye) > sqrBillboardStart) {
                UseClusterBillboard(node);
                int viewCell = BoundsViewCell.Classify(node.bounds, eye);
                if (viewCell != node.sortedCell) {
                    node.sortedCell = viewCell;
                    SortClusterBillboard(node, viewCell);
                }
            } else {
                foreach (TreeCluster.Tree tree in node.trees) {
                    float sqrDistance = SqrDistanceAcross(tree.foot, eye);
                    if (sqrDistance >= sqrTreeDistance || !GeometryUtility.TestPlanesAABB(planes, tree.bounds))
                        continue;
                    List<TreeInstance> list = sqrDistance < sqrCrossFadeEnd ? fullDetailTrees : billboards;
                    list.Add(WithDistance(tree.instance, sqrDistance));
                }
            }
        }

        private static TreeInstance WithDistance(TreeInstance tree, float sqrDistance) {
            tree.sortDistance = sqrDistance;
            return tree;
        }

        // As seen from above.
        private static float SqrDistanceAcross(Vector3 a, Vector3 b) {
            float x = a.x - b.x, z = a.z - b.z;
            return x * x + z * z;
        }

        private Vector3 GetTreeWorldPosition(TreeInstance tree) =>
            Vector3.MultiplyComponents(tree.position, terrainSize) + terrainPosition;

        // As seen from above.
        private static float BoundsXZSqrDistance(Bounds box, Vector3 point) {
            float x = Mathf.Max(Mathf.Abs(point.x - box.center.x) - box.extents.x, 0);
            float z = Mathf.Max(Mathf.Abs(point.z - box.center.z) - box.extents.z, 0);
            return x * x + z * z;
        }

        private static void SetupLights(Light[] lights) {
            Graphics.SetupVertexLights(lights);
            for (int i = 0; i < Mathf.Min(lights.Length, MaxLights); ++i)
                Shader.SetGlobalVector(LightDirection + i, -lights[i].transform.worldAxisZ);
        }

        private delegate void DrawTree(TreeInstance tree, int material, Camera camera, int layer,
                                       float crossFadeEnd, MaterialPropertyBlock block);

        // Draws all trees with their first material, then with their second, to minimise material changes.
        private void DrawFullDetailTrees(Camera camera, int layer, float crossFadeEnd, DrawTree draw) {
            var block = new MaterialPropertyBlock();
            for (int material = 0; material < MaterialsDrawn; ++material) {
                foreach (TreeInstance tree in fullDetailTrees) {
                    Material[] materials = database.prototypes[tree.prototypeIndex].materials;
                    if (materials != null && material < materials.Length)
                        draw(tree, material, camera, layer, crossFadeEnd, block);
                }
            }
        }

        private void DrawCrossFaded(TreeInstance tree, int material, Camera camera, int layer,
                                    float crossFadeEnd, MaterialPropertyBlock block) {
            TreeDatabase.Prototype prototype = database.prototypes[tree.prototypeIndex];
            Vector3 position = GetTreeWorldPosition(tree);
            // 1 for the whole tree, 0 where it turns into a billboard.
            float fade = Mathf.NearlyEqual(crossFadeLength, 0)
                             ? 1
                             : Mathf.SmoothStep(
                                   0, 1, (crossFadeEnd - Mathf.Sqrt(tree.sortDistance)) / crossFadeLength);
            Color color = prototype.colors[material] * tree.color;
            Matrix4x4 wind = GetWindMatrix(position, fade * prototype.bendFactor, Time.time);
            FillBlock(block, tree, wind);
            block.AddColor(MainColor, useLightmapColor ? color * tree.lightmapColor : color);

            var middle = new Vector3(0, prototype.height * tree.heightScale * 0.5f, 0);
            Vector3 angles = camera.transform.eulerDegrees;
            Quaternion view = Quaternion.Euler(angles.x, angles.y, 0);
            Vector3 squash = Vector3.Lerp(new Vector3(1, 1, FlattenedDepth), Vector3.one, fade);
            Matrix4x4 matrix = Matrix4x4.TRS(position + middle, view, squash) *
                               Matrix4x4.TRS(Vector3.zero, Quaternion.Inverse(view), Vector3.one) *
                               GetTreeMatrix(tree, -middle, wind);
            bool shadows = fade >= 1;
            Graphics.DrawMesh(prototype.mesh, matrix, prototype.materials[material], layer, camera, material,
                              block, shadows, shadows);
        }

        // The device has no vertex programs to scale and bend the mesh, so the whole tree tilts about its
        // foot.
        private static Matrix4x4 GetTreeMatrix(TreeInstance tree, Vector3 foot, Matrix4x4 wind) =>
            Matrix4x4.TRS(foot, Quaternion.identity, Vector3.one) * wind *
            Matrix4x4.TRS(Vector3.zero, Quaternion.identity, tree.Scale);

        private static void FillBlock(MaterialPropertyBlock block, TreeInstance tree, Matrix4x4 wind) {
            block.Clear();
            block.AddMatrix(WindMatrix, wind);
            block.AddFloat(Cutoff, QualitySettings.softVegetation ? SoftCutoff : HardCutoff);
            block.AddVector(Scale, new Vector4(tree.widthScale, tree.heightScale, tree.widthScale, 1));
        }

        /// <summary>
        /// How the wind bends a tree: slow gusts that travel over the land, and a quick flutter.
        /// </summary>
        internal static Matrix4x4 GetWindMatrix(Vector3 position, float bend, float time) {
            float x = position.x, z = position.z;
            float gustX = 2 * Mathf.PerlinNoise(x * 0.02f - time * 0.3f, x * 0.005f) - 1;
            float gustZ = 2 * Mathf.PerlinNoise(z * 0.005f, z * 0.02f - time * 0.23f) - 1;
            float flutterX = gustX * Mathf.PerlinNoise(x * 0.22f - time * 0.7f, x * 9.005f);
            float flutterZ = gustZ * Mathf.PerlinNoise(z * 0.22f - time * 0.8f, z * 9.005f);
            float angleX = Mathf.SmoothStep(0, 1, gustX) * GustTiltX + flutterX * FlutterTiltX;
            float angleZ = Mathf.SmoothStep(0, 1, gustZ) * GustTiltZ + flutterZ * FlutterTiltZ;
            return Matrix4x4.TRS(Vector3.zero, Quaternion.Euler(angleX * bend, 0, angleZ * bend),
                                 Vector3.one);
        }

        /// <summary>Draws the near trees that the camera does not see but whose shadows it may.</summary>
        public void RenderShadowCasters(Camera camera, float maxDistance, int maxFullDetailTrees, int layer) {
            if (root == null || database == null)
                return;
            sqrBillboardStart = maxDistance * maxDistance;
            fullDetailTrees.Clear();
            CullClusterShadowCasters(root, GeometryUtility.ExtractPlanes(camera), camera.transform.position);
            int surplus = fullDetailTrees.Count - Mathf.Max(maxFullDetailTrees, 0);
            if (surplus > 0) {
                fullDetailTrees.Sort();
                fullDetailTrees.RemoveRange(0, surplus);
            }
            DrawFullDetailTrees(camera, layer, 0, DrawShadowCaster);
        }

        private void CullClusterShadowCasters(TreeCluster node, Plane[] planes, Vector3 eye) {
            if (node == null || BoundsXZSqrDistance(node.bounds, eye) > sqrBillboardStart ||
                node.bounds.SqrDistance(eye) > sqrTreeDistance)
                return;
            if (node.trees == null) {
                bool isPositiveNear = node.splitPlane.IsOnPositiveSide(eye);
                CullClusterShadowCasters(isPositiveNear ? node.negativeChild : node.positiveChild, planes,
                                         eye);
                CullClusterShadowCasters(isPositiveNear ? node.positiveChild : node.negativeChild, planes,
                                         eye);
                return;
            }
            foreach (TreeCluster.Tree tree in node.trees) {
                float sqrDistance = SqrDistanceAcross(tree.foot, eye);
                if (sqrDistance < sqrTreeDistance && !GeometryUtility.TestPlanesAABB(planes, tree.bounds))
                    fullDetailTrees.Add(WithDistance(tree.instance, sqrDistance));
            }
        }

        private void DrawShadowCaster(TreeInstance tree, int material, Camera camera, int layer,
                                      float crossFadeEnd, MaterialPropertyBlock block) {
            TreeDatabase.Prototype prototype = database.prototypes[tree.prototypeIndex];
            Vector3 position = GetTreeWorldPosition(tree);
            Matrix4x4 wind = GetWindMatrix(position, prototype.bendFactor, Time.time);
            FillBlock(block, tree, wind);
            Graphics.DrawMesh(prototype.mesh, GetTreeMatrix(tree, position, wind),
                              prototype.materials[material], layer, camera, material, block, true, true);
        }
    }
}
