using System;
using System.Collections.Generic;
using OrvelEngine;
using static Figures;

// How the cells of a mesh are split into triangles.
enum Diagonals { Rising, Falling, Alternating }

// The facets or the terrain that stand for a curved surface.
class Ground {
    public readonly Surface surface;
    // Between two facets, in radians.
    public readonly float angle;
    public readonly bool isTerrain;

    private const int kCells = 64;
    private readonly int facetsPerTurn, columns;
    private readonly Diagonals diagonals;
    private readonly bool isSmooth;

    public Ground(Dice dice, float radius) {
        surface = new Surface((Form)dice.NextInt(0, 7), radius);
        facetsPerTurn = dice.Pick(12, 24, 48, 96);
        angle = 2 * (float)Math.PI / facetsPerTurn;
        columns = dice.Pick(1, 8);
        diagonals = (Diagonals)dice.NextInt(0, 3);
        bool mayBeTerrain = form == Form.Waves || form == Form.Bowl || form == Form.Globe;
        isTerrain = dice.NextInt(0, 2) == 0 && mayBeTerrain;
        isSmooth = !isTerrain && dice.NextInt(0, 4) == 0;
    }

    // How far facets are from the surface. Some are curved both ways, and the facets of waves are longer
    // where these are steep.
    public float sag => surface.radius * (1 - Mathf.Cos(angle / 2)) *
                        (surface.isTurned || form == Form.Waves ? 2 : 1);
    private Form form => surface.form;
    // Of a terrain, in metres.
    private float width => kCells * angle * surface.radius;

    public override string ToString() =>
        form + " of " + Round(surface.radius) + " m, " + facetsPerTurn + " facets a turn, " +
        (isTerrain ? "terrain" : diagonals + " diagonals" + (isSmooth ? ", smooth" : ""));

    // Whether a place is near where the ground ends, or below it.
    public bool IsBeyond(Vector3 place) {
        if (!isTerrain) return surface.IsBeyond(place);
        place.y = 0;
        // The cells are too large for the steep part of bowls and globes.
        return form == Form.Waves ? Mathf.Max(Mathf.Abs(place.x), Mathf.Abs(place.z)) > 0.45f * width
                                  : place.length > 0.55f * surface.radius;
    }

    public Collider Build(GameObject to, bool isMirrored) {
        if (isTerrain) {
            to.transform.position -= new Vector3(width / 2, surface.radius, width / 2);
            var land = (TerrainCollider)to.AddComponent(typeof(TerrainCollider));
            land.terrainData = MakeTerrain();
            return land;
        }
        MeshCollider facets = Meshes.AddCollider(to, MakeMesh(isMirrored), false);
        facets.smoothSphereCollisions = isSmooth;
        return facets;
    }

    private TerrainData MakeTerrain() {
        float radius = surface.radius;
        var heights = new float[kCells + 1, kCells + 1];
        for (int z = 0; z <= kCells; ++z)
            for (int x = 0; x <= kCells; ++x) {
                var at = new Vector3(x - kCells / 2, 0, z - kCells / 2) * angle * radius;
                // Around bowls and globes the land is level.
                float away = form == Form.Waves ? at.z : Mathf.Min(at.length, 0.95f * radius);
                heights[z, x] = (1 + surface.GetHeight(away) / radius) / 2;
            }
        var data = new TerrainData { heightmapResolution = kCells + 1,
                                     size = new Vector3(width, 2 * radius, width) };
        data.SetHeights(0, 0, heights);
        return data;
    }

    private Mesh MakeMesh(bool isMirrored) {
        List<Vector3> section = surface.GetSection(angle);
        // The outer side of a bend is far from its axis.
        int last = !surface.isTurned ? columns : form == Form.Bend ? 2 * facetsPerTurn : facetsPerTurn;
        var corners = new List<Vector3>();
        var triangles = new List<int>();
        for (int row = 0; row < section.Count; ++row)
            for (int column = 0; column <= last; ++column) {
                int a = corners.Count, b = a + 1, c = b + last, d = c + 1;
                Vector3 corner = surface.MoveAcross(section[row], (float)column / last);
                corners.Add(isMirrored ? new Vector3(-corner.x, corner.y, corner.z) : corner);
                if (row == section.Count - 1 || column == last) continue;
                bool isFalling = diagonals == Diagonals.Falling ||
                                 (diagonals == Diagonals.Alternating && (row + column) % 2 == 0);
                triangles.AddRange(isFalling ? new[] { a, b, c, b, d, c } : new[] { a, b, d, a, d, c });
            }
        // The fronts look at what is on the ground.
        if (!isMirrored) triangles.Reverse();
        return new Mesh { vertices = corners.ToArray(), triangles = triangles.ToArray() };
    }
}
