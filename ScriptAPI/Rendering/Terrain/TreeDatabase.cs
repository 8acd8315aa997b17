using System;

namespace OrvelEngine {
    /// <summary>
    /// One terrain's trees and their prototypes' meshes and materials, shared by all cameras.
    /// </summary>
    internal sealed class TreeDatabase {
        // Null until somebody needs them all.
        private TreeInstance[] m_Instances;
        private int treeRevision = -1;

        public Prototype[] prototypes { get; private set; }
        public TreeInstance[] instances => m_Instances ?? (m_Instances = terrainData.treeInstances);
        public TerrainData terrainData { get; }

        public TreeDatabase(TerrainData terrainData) {
            this.terrainData = terrainData;
            RefreshInstances();
            RefreshPrototypes();
        }

        public void Cleanup() {
            if (prototypes == null)
                return;
            foreach (Prototype prototype in prototypes)
                prototype.Cleanup();
        }

        /// <summary>
        /// Puts the data's trees onto the ground. Returns whether any tree has changed since the last call.
        /// </summary>
        public bool RefreshInstances() {
            terrainData.RecalculateTreePositions();
            return ReadInstances();
        }

        private bool ReadInstances() {
            if (treeRevision == terrainData.treeRevision)
                return false;
            treeRevision = terrainData.treeRevision;
            m_Instances = null;
            return true;
        }

        public void RefreshPrototypes() {
            Cleanup();
            prototypes = Array.ConvertAll(terrainData.treePrototypes, kind =>
                new Prototype(kind.prefab, kind.bendFactor));
        }

        public void RefreshAll() {
            RefreshPrototypes();
            RefreshInstances();
        }

        // Edits start from the data's trees: the cached ones are stale if a script or another terrain changed
        // the data in this frame.
        /// <summary>
        /// Places the tree on the ground. Returns whether it is the only one that has changed.
        /// </summary>
        public bool AddTree(ref TreeInstance instance) {
            bool hadChanges = ReadInstances();
            instance = AddTree(terrainData, instance);
            ReadInstances();
            return !hadChanges;
        }

        public int RemoveTrees(Vector2 position, float radius, int prototypeIndex) {
            int removed = RemoveTrees(terrainData, position, radius, prototypeIndex);
            // The caller redraws its trees only if some are gone. It must hear of other changes later.
            if (removed > 0)
                RefreshInstances();
            return removed;
        }

        /// <summary>Returns the tree with its place on the ground; its y coordinate is ignored.</summary>
        public static TreeInstance AddTree(TerrainData data, TreeInstance instance) {
            Vector3 position = instance.position;
            position.y = data.GetInterpolatedHeight(position.x, position.z) / data.size.y;
            instance.position = position;
            data.AddTreeInstance(instance);
            return instance;
        }

        /// <summary>
        /// Removes the trees in a circle that have the prototype, or all for -1, and returns their number.
        /// The terrain runs from (0, 0) to (1, 1).
        /// </summary>
        public static int RemoveTrees(TerrainData data, Vector2 position, float radius, int prototypeIndex) {
            TreeInstance[] trees = data.treeInstances;
            TreeInstance[] remaining = Array.FindAll(trees, tree => {
                var offset = new Vector2(tree.position.x - position.x, tree.position.z - position.y);
                bool isInCircle = offset.lengthSquared <= radius * radius;
                return !isInCircle || prototypeIndex != -1 && prototypeIndex != tree.prototypeIndex;
            });
            int removed = trees.Length - remaining.Length;
            if (removed > 0)
                data.treeInstances = remaining;
            return removed;
        }

        /// <summary>One kind of tree. Its materials are null if the prefab cannot be drawn.</summary>
        public sealed class Prototype {
            // The alpha test threshold of leaf shaders.
            private const string Cutoff = "_Cutoff";
            private const string MainColor = "_Color";
            // The tag by which a tree's shader names the shader that draws it into the billboard atlas.
            private const string BillboardShaderTag = "BillboardShader";
            private const float NeutralCutoff = 0.5f;
            // Slightly below 2: billboards crop the outermost leaves.
            private const float WidthPerRadius = 1.9f;

            public GameObject prefab { get; }
            public Mesh mesh { get; }
            public float[] cutoffFactors { get; }
            public Material[] materials { get; }
            public Color[] colors { get; }
            public Material[] billboardMaterials { get; }
            public float height { get; }
            public float width { get; }
            public float aspect { get; }
            public Bounds bounds { get; }
            public float bendFactor { get; }

            internal Prototype(Bounds bounds) { this.bounds = bounds; }

            public Prototype(GameObject prefab, float bendFactor) {
                this.prefab = prefab;
                if (!prefab) {
                    Debug.Log("A tree prototype of the terrain has no prefab.", prefab);
                    return;
                }
                var filter = (MeshFilter)prefab.GetComponent(typeof(MeshFilter));
                var renderer = (Renderer)prefab.GetComponent(typeof(Renderer));
                if (!filter || !filter.sharedMesh || !renderer) {
                    Report("has no mesh or no renderer");
                    return;
                }
                mesh = filter.sharedMesh;
                Material[] shared = renderer.sharedMaterials;
                if (!Array.TrueForAll(shared, material => material)) {
                    Report("lacks a material");
                    return;
                }

                materials = Array.ConvertAll(shared, CopyOf);
                billboardMaterials = Array.ConvertAll(shared, BillboardCopyOf);
                colors = Array.ConvertAll(shared, m => m.HasProperty(MainColor) ? m.color : Color.white);
                cutoffFactors = Array.ConvertAll(shared, m =>
                    m.HasProperty(Cutoff) ? NeutralCutoff / m.GetFloat(Cutoff) : 1);

                bounds = mesh.bounds;
                Vector3 min = bounds.min, max = bounds.max;
                height = max.y;
                float radius = Mathf.Max(Mathf.Max(Mathf.Abs(min.x), Mathf.Abs(max.x)),
                                         Mathf.Max(Mathf.Abs(min.z), Mathf.Abs(max.z)));
                width = WidthPerRadius * radius;
                aspect = width / height;
                this.bendFactor = bendFactor;
            }

            /// <summary>A box around the tree however it sways, relative to its foot.</summary>
            public Bounds GetBounds(TreeInstance tree) {
                Vector3 scale = tree.Scale;
                var box = new Bounds(Vector3.MultiplyComponents(scale, bounds.min), Vector3.zero);
                box.GrowToInclude(Vector3.MultiplyComponents(scale, bounds.max));
                // A rotation moves a point by at most its arc, and never by more than the diameter.
                float swayAngle = Angles.ToRadians(TreeRenderer.MaxSwayDegrees * Mathf.Abs(bendFactor));
                float sway = (box.center.length + box.extents.length) * Mathf.Min(swayAngle, 2);
                box.extents += new Vector3(sway, sway, sway);
                return box;
            }

            private void Report(string problem) =>
                Debug.Log("The tree " + prefab.name + " " + problem + ".", prefab);

            private static Material CopyOf(Material material) {
                var copy = (Material)Object.Instantiate(material);
                copy.hideFlags = HideFlags.EngineOwned;
                return copy;
            }

            private Material BillboardCopyOf(Material material) {
                Material copy = CopyOf(material);
                string shader = copy.GetTag(BillboardShaderTag, true);
                if (shader != "")
                    copy.shader = Shader.Find(shader);
                else
                    Report("has a shader that does not name one for billboards");
                return copy;
            }

            public void Cleanup() {
                foreach (Material material in billboardMaterials ?? new Material[0])
                    Object.DestroyImmediate(material);
                foreach (Material material in materials ?? new Material[0])
                    Object.DestroyImmediate(material);
            }
        }
    }
}
