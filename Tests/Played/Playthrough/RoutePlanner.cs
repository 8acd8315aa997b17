using System;
using System.Collections.Generic;
using OrvelEngine;

/// <summary>Finds shortest routes on a height grid of the level, which it measures with rays.</summary>
public class RoutePlanner {
    private const float CellSize = 0.5f;
    private const float HalfExtent = 14;
    private const int Side = (int)(2 * HalfExtent / CellSize) + 1;
    private const int Unvisited = -1;
    private const int CellsAhead = 2;

    // The highest ground within a cell's distance, which keeps routes clear of walls.
    private readonly float[] heights = new float[Side * Side];
    private readonly float maxRise;

    /// <summary>maxRise: how much higher than the last one a cell of a route may be.</summary>
    public RoutePlanner(float maxRise) {
        this.maxRise = maxRise;
        var ground = new float[heights.Length];
        for (int cell = 0; cell < ground.Length; ++cell)
            ground[cell] = MeasureHeight(GetPlace(cell));
        for (int cell = 0; cell < ground.Length; ++cell) {
            heights[cell] = ground[cell];
            foreach (int neighbour in GetNeighbours(cell))
                heights[cell] = Mathf.Max(heights[cell], ground[neighbour]);
        }
    }

    /// <summary>The next point on the way to the nearest goal. Both predicates get points on the ground.</summary>
    public Vector3 GetWaypoint(Vector3 from, Predicate<Vector3> isGoal, Predicate<Vector3> isForbidden) {
        int start = GetIndex(from.x) + Side * GetIndex(from.z);
        var previous = new int[heights.Length];
        for (int cell = 0; cell < previous.Length; ++cell)
            previous[cell] = Unvisited;
        previous[start] = start;
        var open = new Queue<int>();
        for (open.Enqueue(start); open.Count > 0;) {
            int cell = open.Dequeue();
            if (cell != start && isGoal(GetPlace(cell)))
                return GetPlace(FindCellAhead(previous, start, cell));
            float height = cell == start ? from.y : heights[cell];
            foreach (int next in GetNeighbours(cell)) {
                if (previous[next] != Unvisited || heights[next] > height + maxRise || isForbidden(GetPlace(next)))
                    continue;
                previous[next] = cell;
                open.Enqueue(next);
            }
        }
        // Wedged between obstacles: the middle of the level is open ground.
        return Vector3.zero;
    }

    private static float MeasureHeight(Vector3 place) {
        const float Reach = 10;
        const int AllLayers = ~0;
        float height = -Reach;
        foreach (RaycastHit hit in Physics.RaycastAll(place + Reach * Vector3.axisY, -Vector3.axisY, 2 * Reach, AllLayers)) {
            if (!hit.collider.isTrigger && !(hit.collider is CharacterController))
                height = Mathf.Max(height, hit.point.y);
        }
        return height;
    }

    private static int FindCellAhead(int[] previous, int start, int goal) {
        var route = new List<int>();
        for (int cell = goal; cell != start; cell = previous[cell])
            route.Add(cell);
        return route[Math.Max(route.Count - CellsAhead, 0)];
    }

    private static int GetIndex(float coordinate) =>
        Mathf.Clamp((int)Mathf.Round((coordinate + HalfExtent) / CellSize), 0, Side - 1);

    private Vector3 GetPlace(int cell) =>
        new Vector3(cell % Side * CellSize - HalfExtent, heights[cell], cell / Side * CellSize - HalfExtent);

    // Straight steps come first, so that routes do not zigzag.
    private static readonly int[,] steps = { { 1, 0 }, { -1, 0 }, { 0, 1 }, { 0, -1 },
                                             { 1, 1 }, { -1, 1 }, { 1, -1 }, { -1, -1 } };

    private static IEnumerable<int> GetNeighbours(int cell) {
        for (int i = 0; i < steps.GetLength(0); ++i) {
            int x = cell % Side + steps[i, 0], z = cell / Side + steps[i, 1];
            if (x >= 0 && x < Side && z >= 0 && z < Side)
                yield return x + Side * z;
        }
    }
}
