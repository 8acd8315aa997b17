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
        public Tree[] trees;
        public Mesh billboardMesh;
        public TreeCluster positiveChild;
        public TreeCluster negativeChild;
        /// <summary>The world bounds of all trees below this node.</summary>
        public Bounds bounds;
        /// <summary>The view cell for which the billboards are sorted (see BoundsViewCell), or -1.</summary>
        public int sortedCell = -1;
        public BillboardState billboardState;
        public Plane splitPlane;

        public TreeInstance[] instances => trees == null ? null : Array.ConvertAll(trees, tree => tree.instance);

        private bool IsLeaf => positiveChild == null;

        /// <summary>A tree with its place in the world.</summary>
        public struct Tree {
            public TreeInstance instance;
            public Vector3 foot;
            public Bounds bounds;

            public Tree(TreeInstance instance, Prototype[] prototypes, Vector3 terrainPosition,
                        Vector3 terrainSize) {
                this.instance = instance;
                foot = Vector3.MultiplyComponents(instance.position, terrainSize) + terrainPosition;
                bounds = prototypes[instance.prototypeIndex].GetBounds(instance);
                bounds.center += foot;
            }
        }

        public static TreeCluster Build(TreeInstance[] instances, Prototype[] prototypes,
                                        Vector3 terrainPosition, Vector3 terrainSize, int capacity) {
            var root = new TreeCluster();
            if (instances.Length > 0) {
                root.trees = Array.ConvertAll(instances, instance =>
                    new Tree(instance, prototypes, terrainPosition, terrainSize));
                root.Split(capacity);
            }
            return root;
        }

        private void Split(int capacity) {
            bounds = ComputeBounds(trees);
            if (trees.Length <= capacity)
                return;
            Vector3 across = bounds.size.z < bounds.size.x ? Vector3.axisX : Vector3.axisZ;
            splitPlane = new Plane(across, bounds.center);
            int positiveCount = 0;
            foreach (Tree tree in trees) {
                if (splitPlane.IsOnPositiveSide(tree.foot))
                    ++positiveCount;
            }
            // Trees at the same position cannot be separated, however many there are.
            if (positiveCount == 0 || positiveCount == trees.Length)
                return;

            var positive = new Tree[positiveCount];
            var negative = new Tree[trees.Length - positiveCount];
            int positiveEnd = 0, negativeEnd = 0;
            foreach (Tree tree in trees) {
                if (splitPlane.IsOnPositiveSide(tree.foot))
                    positive[positiveEnd++] = tree;
                else
                    negative[negativeEnd++] = tree;
            }
            trees = null;
            positiveChild = new TreeCluster { trees = positive };
            negativeChild = new TreeCluster { trees = negative };
            positiveChild.Split(capacity);
            negativeChild.Split(capacity);
        }

        /// <summary>Returns false if the leaf is full; the caller must then rebuild the clusters.</summary>
        public bool Insert(TreeInstance instance, Prototype[] prototypes, Vector3 terrainPosition,
                           Vector3 terrainSize, int capacity) =>
            Insert(new Tree(instance, prototypes, terrainPosition, terrainSize), capacity);

        private bool Insert(Tree tree, int capacity) {
            if (!IsLeaf) {
                bounds.GrowToInclude(tree.bounds);
                TreeCluster child = splitPlane.IsOnPositiveSide(tree.foot) ? positiveChild : negativeChild;
                return child.Insert(tree, capacity);
            }

            if (billboardState != BillboardState.None)
                ReleaseBillboard();
            if (trees == null) {
                trees = new[] { tree };
                bounds = ComputeBounds(trees);
                return true;
            }
            bounds.GrowToInclude(tree.bounds);
            if (trees.Length >= 2 * capacity)
                return false;
            Array.Resize(ref trees, trees.Length + 1);
            trees[trees.Length - 1] = tree;
            return true;
        }

        public void ReleaseBillboard() {
            Object.DestroyImmediate(billboardMesh);
            billboardMesh = null;
            billboardState = BillboardState.None;
        }

        private static Bounds ComputeBounds(Tree[] trees) {
            Vector3 min = trees[0].foot, max = min;
            foreach (Tree tree in trees) {
                min = Vector3.Min(min, tree.bounds.min);
                max = Vector3.Max(max, tree.bounds.max);
            }
            var bounds = new Bounds();
            bounds.SetCorners(min, max);
            return bounds;
        }
    }
}
