#pragma once

#include <cstdint>
#include <span>
#include <vector>

// A triangle and its neighbours across edge 0 (between vertices 0 and 1), 1 (0 and 2) and 2 (1 and 2).
struct AdjacentTriangle {
    static constexpr uint32_t kNoNeighbour = 0xFFFFFFFF;

    uint32_t vertices[3];
    uint32_t neighbours[3];

    // The number of the edge between two of the triangle's vertices.
    int FindEdge(uint32_t a, uint32_t b) const;
    uint32_t GetVertexOpposite(int edge) const { return vertices[2 - edge]; }
    uint32_t CountNeighbours() const;
};

// With sameFacing, triangles of opposite winding are not neighbours. Returns false if more than two triangles
// share an edge.
bool BuildTriangleAdjacency(std::span<const uint32_t> indices, bool sameFacing,
                            std::vector<AdjacentTriangle>& out);
