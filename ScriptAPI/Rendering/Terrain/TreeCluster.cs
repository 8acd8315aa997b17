using System;
using Prototype = OrvelEngine.TreeDatabase.Prototype;

namespace OrvelEngine {
    /// <summary>
    /// A tree of boxes around a terrain's trees. Each box is split across its longer side until it holds few
    /// enough. The leaves hold the trees and, when distant, one mesh of their billboards.
    /// </summary>
    internal sealed class TreeCluster {
        public enum BillboardState {
            /// <summary>There is a mesh, but the leaf has not been reached yet in this frame.</summary>
            Kept = -1,
            None,
            InUse
        }

        /// <summary>Null in all but the leaves.</summary>
        public TreeInstance[] instances;
        public Mesh billboardMesh;
        public TreeCluster positiveChild;
        public TreeCluster negativeChild;
        /// <summary>The world bounds of all trees below this node.</summary>
        public Bounds bounds;
        /// <summary>The view cell for which the billboards are sorted (see BoundsViewCell), or -1.</summary>
        public int sortedCell = -1;
        public BillboardState billboardState;
        public Plane splitPlane;

        private bool IsLeaf => positiveChild == null;

        public static TreeCluster Build(TreeInstance[] instances, Prototype[] prototypes,
                                        Vector3 terrainPosition, Vector3 terrainSize, int capacity) {
            var root = new TreeCluster();
            if (instances.Length > 0) {
                root.instances = instances;
                root.Split(prototypes, terrainPosition, terrainSize, capacity);
            }
            return root;
        }

        private void Split(Prototype[] prototypes, Vector3 terrainPosition, Vector3 terrainSize,
                           int capacity) {
            bounds = ComputeBounds(instances, prototypes, terrainPosition, terrainSize);
            if (instances.Length <= capacity)
                return;
            Vector3 across = bounds.size.z < bounds.size.x ? Vector3.axisX : Vector3.axisZ;
            splitPlane = new Plane(across, bounds.center);
            Predicate<TreeInstance> isPositive =
                tree => splitPlane.IsOnPositiveSide(WorldPosition(tree, terrainPosition, terrainSize));
            TreeInstance[] positive = Array.FindAll(instances, isPositive);
            TreeInstance[] negative = Array.FindAll(instances, tree => !isPositive(tree));
            // Trees at the same position cannot be separated, however many there are.
            if (positive.Length == 0 || negative.Length == 0)
                return;

            instances = null;
            positiveChild = new TreeCluster { instances = positive };
            negativeChild = new TreeCluster { instances = negative };
            positiveChild.Split(prototypes, terrainPosition, terrainSize, capacity);
            negativeChild.Split(prototypes, terrainPosition, terrainSize, capacity);
        }

        /// <summary>Returns false if the leaf is full; the caller must then rebuild the clusters.</summary>
        public bool Insert(TreeInstance instance, Prototype[] prototypes, Vector3 terrainPosition,
                           Vector3 terrainSize, int capacity) {
            if (!IsLeaf) {
                EncapsulateTree(ref bounds, instance, prototypes, terrainPosition, terrainSize);
                bool isPositive =
                    splitPlane.IsOnPositiveSide(WorldPosition(instance, terrainPosition, terrainSize));
                TreeCluster child = isPositive ? positiveChild : negativeChild;
                return child.Insert(instance, prototypes, terrainPosition, terrainSize, capacity);
            }

            if (billboardState != BillboardState.None)
                ReleaseBillboard();
            if (instances == null) {
                instances = new[] { instance };
                bounds = ComputeBounds(instances, prototypes, terrainPosition, terrainSize);
                return true;
            }
            EncapsulateTree(ref bounds, instance, prototypes, terrainPosition, terrainSize);
            if (instances.Length >= 2 * capacity)
                return false;
            instances = TreeDatabase.AppendInstance(instances, instance);
            return true;
        }

        public void ReleaseBillboard() {
            Object.DestroyImmediate(billboardMesh);
            billboardMesh = null;
            billboardState = BillboardState.None;
        }

        private static Vector3 WorldPosition(TreeInstance tree, Vector3 terrainPosition,
                                             Vector3 terrainSize) =>
            Vector3.MultiplyComponents(tree.position, terrainSize) + terrainPosition;

        private static Bounds ComputeBounds(TreeInstance[] instances, Prototype[] prototypes,
                                            Vector3 terrainPosition, Vector3 terrainSize) {
            var bounds = new Bounds(WorldPosition(instances[0], terrainPosition, terrainSize), Vector3.zero);
            foreach (TreeInstance tree in instances)
                EncapsulateTree(ref bounds, tree, prototypes, terrainPosition, terrainSize);
            return bounds;
        }

        private static void EncapsulateTree(ref Bounds bounds, TreeInstance tree, Prototype[] prototypes,
                                            Vector3 terrainPosition, Vector3 terrainSize) {
            Vector3 position = WorldPosition(tree, terrainPosition, terrainSize);
            Bounds box = prototypes[tree.prototypeIndex].GetBounds(tree);
            bounds.GrowToInclude(position + box.min);
            bounds.GrowToInclude(position + box.max);
        }
    }
}
