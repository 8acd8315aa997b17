using System;
using System.Collections.Generic;
using OrvelEngine;

enum Ground { Boxes, Tiles, ConvexMeshes, Mesh, Sheet, Terrain }

// Where a course lies and what it is made of. Whoever goes along it must get on alike everywhere.
class Site {
    public Vector3 origin = Vector3.zero;
    public Quaternion turn = Quaternion.identity;
    // Lengths and gravity are scaled together, so that everything takes as long as before.
    public float scale = 1;
    // Added to the kind of ground.
    public int otherGround;
    public string name = "";
}

// A way along z over ground that is the same across its width. Its surface is a line through corners, in
// metres from the start.
class Course {
    public readonly Site site;
    public readonly float unit, gravity, width;
    public readonly GameObject root = new GameObject("Course");
    public Ground ground;

    private readonly List<Vector3> corners = new List<Vector3> { Vector3.zero };
    private readonly Dice dice;
    private bool hasRisers;

    public Course(Dice dice, Site site, float unit, float width) {
        this.dice = dice;
        this.site = site;
        this.unit = unit;
        this.width = width;
        gravity = Mechanics.kGravity * site.scale;
        Physics.gravity = new Vector3(0, -gravity, 0);
    }

    public Vector3 end => corners[corners.Count - 1];

    // Lengthens the way. Without a length it is a riser.
    public void Append(float length, float rise) {
        hasRisers |= length == 0;
        corners.Add(end + new Vector3(0, rise, length));
    }

    public Vector3 ToWorld(Vector3 local) => site.origin + site.turn * local;
    public Vector3 ToLocal(Vector3 world) => Quaternion.Inverse(site.turn) * (world - site.origin);

    // The highest ground between two places.
    public float GetHeight(float from, float to) {
        float highest = float.MinValue;
        for (int i = 1; i < corners.Count; ++i) {
            Vector3 a = corners[i - 1], b = corners[i];
            if (b.z < from || a.z > to) continue;
            float length = b.z - a.z;
            if (length <= 0) {
                highest = Mathf.Max(highest, Mathf.Max(a.y, b.y));
                continue;
            }
            highest = Mathf.Max(highest, Mathf.Lerp(a.y, b.y, (from - a.z) / length));
            highest = Mathf.Max(highest, Mathf.Lerp(a.y, b.y, (to - a.z) / length));
        }
        return highest;
    }
    public float GetHeight(float at) => GetHeight(at, at);

    public GameObject Place(string name, Vector3 at, Quaternion rotation) {
        var made = new GameObject(name);
        made.transform.parent = root.transform;
        made.transform.position = ToWorld(at);
        made.transform.rotation = site.turn * rotation;
        return made;
    }

    public GameObject AddBox(string name, Vector3 center, Vector3 size) => AddBox(name, center, size,
                                                                                  Quaternion.identity);
    public GameObject AddBox(string name, Vector3 center, Vector3 size, Quaternion rotation) {
        GameObject made = Place(name, center, rotation);
        ((BoxCollider)made.AddComponent(typeof(BoxCollider))).size = size;
        return made;
    }

    // Makes the ground once all corners are known.
    public void Build() {
        int kinds = hasRisers ? 5 : 6, columns = dice.NextInt(1, 5);
        ground = (Ground)((dice.NextInt(0, kinds) + site.otherGround) % kinds);
        if (ground == Ground.Terrain) {
            BuildTerrain();
        } else if (ground == Ground.Sheet) {
            AddMesh(Meshes.Strip(corners, width, columns), false);
        } else if (ground == Ground.Mesh) {
            AddMesh(Meshes.Slabs(corners, width, unit), false);
        } else {
            for (int i = 1; i < corners.Count; ++i)
                if (corners[i].z > corners[i - 1].z) BuildSlab(i);
        }
    }

    private void AddMesh(Mesh mesh, bool convex) =>
        Meshes.AddCollider(Place("Ground", Vector3.zero, Quaternion.identity), mesh, convex);

    private void BuildSlab(int i) {
        Vector3 a = corners[i - 1], b = corners[i], along = b - a;
        if (ground == Ground.ConvexMeshes) {
            AddMesh(Meshes.Slabs(new[] { a, b }, width, unit), true);
            return;
        }
        Quaternion slope = Quaternion.LookRotation(along);
        // Tiles meet in the middle of the way.
        int columns = ground == Ground.Tiles ? 2 : 1,
            rows = columns == 1 ? 1 : Mathf.IntAbove(along.length / (2 * unit));
        for (int part = 0; part < rows * columns; ++part) {
            float x = (part % columns + 0.5f) / columns - 0.5f, z = (part / columns + 0.5f) / rows;
            Vector3 center = a + along * z + slope * new Vector3(x * width, -unit / 2, 0);
            AddBox("Ground", center, new Vector3(width / columns, unit, along.length / rows), slope);
        }
    }

    // Its ground has corners at other places.
    private void BuildTerrain() {
        const int cells = 128;
        float length = end.z, lowest = 0, highest = 0.1f * unit;
        foreach (Vector3 corner in corners) {
            lowest = Mathf.Min(lowest, corner.y);
            highest = Mathf.Max(highest, corner.y);
        }
        // A terrain cannot be turned, so its heights are.
        bool isTurned = site.turn != Quaternion.identity;
        var heights = new float[cells + 1, cells + 1];
        var sampled = new List<Vector3>();
        for (int z = 0; z <= cells; ++z) {
            float at = length * z / cells, height = GetHeight(at);
            sampled.Add(new Vector3(0, height, at));
            for (int x = 0; x <= cells; ++x)
                heights[isTurned ? x : z, isTurned ? z : x] = (height - lowest) / (highest - lowest);
        }
        corners.Clear();
        corners.AddRange(sampled);
        var data = new TerrainData();
        data.heightmapResolution = cells + 1;
        data.size = new Vector3(length, highest - lowest, length);
        data.SetHeights(0, 0, heights);
        GameObject land = Place("Ground", Vector3.zero, Quaternion.identity);
        land.transform.position =
            site.origin + new Vector3(isTurned ? 0 : -length / 2, lowest, isTurned ? -length / 2 : 0);
        ((TerrainCollider)land.AddComponent(typeof(TerrainCollider))).terrainData = data;
    }
}
