using System;
using System.Collections;
using System.Collections.Generic;
using OrvelEngine;
using Prototype = OrvelEngine.TreeDatabase.Prototype;

static class TerrainTest {
    // The triangles of a patch cover each of its quads once, all turned the same way; a stitched side uses
    // only every other vertex.
    public static void StripsCoverThePatch() {
        foreach (int size in new[] { 5, 9, 17 }) {
            var cache = new PatchStripCache(size);
            for (int mask = 0; mask < 16; ++mask) {
                string what = "size " + size + ", mask " + mask;
                int[] triangles = cache.BuildTriangles(mask);
                int doubledArea = 0;
                var edges = new Hashtable();
                for (int i = 0; i < triangles.Length; i += 3) {
                    int a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
                    int turned = (b % size - a % size) * (c / size - a / size) -
                                 (b / size - a / size) * (c % size - a % size);
                    Check.True(turned > 0, what + ", triangle " + i + " is turned like the others");
                    doubledArea += turned;
                    foreach (long edge in new[] { Edge(a, b), Edge(b, c), Edge(c, a) }) {
                        Check.False(edges.ContainsKey(edge), what + ", edge " + edge + " is used twice");
                        edges[edge] = true;
                    }
                }
                Check.Equal(2 * (size - 1) * (size - 1), doubledArea, what + ", the doubled area");
                foreach (int vertex in triangles)
                    Check.False(IsLeftOut(vertex, size, mask), what + ", vertex " + vertex + " is used");
            }
        }
    }

    static long Edge(int from, int to) => (long)from << 32 | (uint)to;

    static bool IsLeftOut(int vertex, int size, int mask) {
        int x = vertex / size, z = vertex % size, last = size - 1;
        return x == 0 && z % 2 == 1 && (mask & PatchStripCache.LowX) == 0 ||
               x == last && z % 2 == 1 && (mask & PatchStripCache.HighX) == 0 ||
               z == last && x % 2 == 1 && (mask & PatchStripCache.HighZ) == 0 ||
               z == 0 && x % 2 == 1 && (mask & PatchStripCache.LowZ) == 0;
    }

    static readonly Vector3 terrainSize = new Vector3(100, 10, 50);
    static readonly Prototype[] prototypes = { new Prototype(
        new Bounds(Vector3.zero, new Vector3(2, 4, 2))) };

    static TreeInstance Tree(float x, float z) =>
        new TreeInstance { position = new Vector3(x, 0, z), widthScale = 2, heightScale = 1 };

    static TreeCluster Build(TreeInstance[] trees, int capacity) =>
        TreeCluster.Build(trees, prototypes, Vector3.axisX, terrainSize, capacity);

    public static void TreesAreHalvedUntilFewAreLeft() {
        var trees = new TreeInstance[10];
        for (int i = 0; i < trees.Length; ++i)
            trees[i] = Tree(i / 10f, 0);
        Check.Equal(trees.Length, Build(trees, 10).instances.Length, "the trees of a single leaf");

        TreeCluster root = Build(trees, 9);
        Check.Equal(null, root.instances, "the trees of a node that was halved");
        Check.Equal(5, root.negativeChild.instances.Length, "the near half");
        // From the trees at 1 and 91, each 4 wide.
        Check.Equal(new Vector3(-1, -2, -2), root.bounds.min, "the lower corner");
        Check.Equal(new Vector3(93, 2, 2), root.bounds.max, "the upper corner");

        for (int i = 0; i < 13; ++i)
            Check.True(root.Insert(Tree(0, 0), prototypes, Vector3.axisX, terrainSize, 9),
                       "there is room for tree " + i);
        Check.False(root.Insert(Tree(0, 0), prototypes, Vector3.axisX, terrainSize, 9),
                    "there is room for one more");
    }

    public static void TreesAtOnePositionStayTogether() {
        TreeInstance[] trees = { Tree(0.5f, 0.5f), Tree(0.5f, 0.5f), Tree(0.5f, 0.5f) };
        Check.Equal(3, Build(trees, 1).instances.Length, "the trees of the leaf");
        TreeCluster empty = Build(new TreeInstance[0], 1);
        Check.True(empty.Insert(trees[0], prototypes, Vector3.axisX, terrainSize, 1),
                   "an empty leaf takes a tree");
    }

    public static void TheFarthestTreeComesFirst() {
        var trees = new List<TreeInstance>();
        foreach (float distance in new[] { 3f, 1, 2, 3, 5, 0, 2 })
            trees.Add(new TreeInstance { sortDistance = distance });
        trees.Sort();
        Check.Equal("5 3 3 2 2 1 0",
                    string.Join(" ", trees.ConvertAll(tree => tree.sortDistance.ToString()).ToArray()),
                    "the order");
    }

    public static void BillboardsShareOneAtlas() {
        Rect cell = TreeBillboardAtlas.LayOut(new[] { 1f }, 256)[0];
        Check.Equal(new Rect(1 / 256f, 0, 256 / 257f - 2 / 256f, 1), cell, "the only cell");
        Rect[] cells = TreeBillboardAtlas.LayOut(new[] { 1f, 2f }, 512);
        Check.True(cells[0].right < cells[1].left && cells[1].right < 1, "cells lie side by side");
    }

    public static void BillboardsAreQuadsAboveTheFoot() {
        var cell = new Rect(0.25f, 0, 0.5f, 1);
        string corners = "";
        for (int corner = 0; corner < 4; ++corner) {
            var vertex =
                TreeRenderer.GetBillboardVertex(corner, new Vector3(1, 2, 3), new Vector2(4, 10), cell);
            Check.Equal(new Vector3(1, 7, 3), vertex.center, "the centre");
            corners += vertex.offset + " " + vertex.uv + ";";
        }
        Check.Equal("(-2, -5) (0.25, 0);(2, -5) (0.75, 0);(-2, 5) (0.25, 1);(2, 5) (0.75, 1);", corners,
                    "offsets and texture coordinates");
        Check.Equal("4 5 6 6 5 7 0 1 2 2 1 3",
                    string.Join(" ", TreeRenderer.BillboardTriangles(new[] { 1, 0 })),
                    "the triangles of two sorted billboards");
    }

    public static void BoxesAreSeenFromNineSides() {
        var box = new Bounds(Vector3.zero, new Vector3(2, 2, 2));
        for (int cell = 0; cell < 9; ++cell)
            Check.Equal(cell, BoundsViewCell.Classify(box, BoundsViewCell.directions[cell] * 5), "the cell");
        Check.Equal(4, BoundsViewCell.Classify(box, new Vector3(1, 0, 1)), "the cell on the upper border");
        Check.Equal(6, BoundsViewCell.Classify(box, new Vector3(-1, 0, -1)), "the cell on the lower border");
    }

    public static void PatchesInReach() {
        var range = new PatchRange(50, 10, 100, 20);
        Check.Equal("6 14", range.first + " " + range.last, "in the middle");
        range = new PatchRange(-500, 10, 100, 20);
        Check.Equal("0 0", range.first + " " + range.last, "far outside");
        range = new PatchRange(50, float.PositiveInfinity, 100, 20);
        Check.Equal("0 19", range.first + " " + range.last, "with unlimited reach");
    }

    public static void ShadowsFadeOverTheLastFifth() {
        Vector4 fade = SplatMaterialSet.FadeVector(50);
        Check.Near(0, (float)Math.Round(40 * fade.z + fade.w, 5), "the start");
        Check.Near(1, (float)Math.Round(50 * fade.z + fade.w, 5), "the end");
    }
}
