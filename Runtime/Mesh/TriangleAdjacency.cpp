#include "Runtime/Mesh/TriangleAdjacency.h"

#include <algorithm>

#include "Runtime/Mesh/RadixSorter.h"

namespace {

constexpr int kEdgeVertices[3][2] = {{0, 1}, {0, 2}, {1, 2}};

// Whether the triangle's winding runs from the edge's lower vertex index to the higher. Triangles of the same
// winding run along their shared edge in opposite directions.
bool RunsUpwards(const AdjacentTriangle& triangle, int edge) {
    const uint32_t a = triangle.vertices[kEdgeVertices[edge][0]];
    const uint32_t b = triangle.vertices[kEdgeVertices[edge][1]];
    return edge == 1 ? b < a : a < b;
}

void Link(std::vector<AdjacentTriangle>& triangles, uint32_t first, uint32_t second, uint32_t a, uint32_t b,
          bool sameFacing) {
    const int firstEdge = triangles[first].FindEdge(a, b);
    const int secondEdge = triangles[second].FindEdge(a, b);
    if (sameFacing && RunsUpwards(triangles[first], firstEdge) == RunsUpwards(triangles[second], secondEdge))
        return;
    triangles[first].neighbours[firstEdge] = second;
    triangles[second].neighbours[secondEdge] = first;
}

}  // namespace

int AdjacentTriangle::FindEdge(uint32_t a, uint32_t b) const {
    for (int edge = 0; edge < 2; ++edge) {
        const uint32_t c = vertices[kEdgeVertices[edge][0]], d = vertices[kEdgeVertices[edge][1]];
        if ((a == c && b == d) || (a == d && b == c)) return edge;
    }
    return 2;
}

uint32_t AdjacentTriangle::CountNeighbours() const {
    return 3 - static_cast<uint32_t>(std::count(std::begin(neighbours), std::end(neighbours), kNoNeighbour));
}

bool BuildTriangleAdjacency(std::span<const uint32_t> indices, bool sameFacing,
                            std::vector<AdjacentTriangle>& out) {
    constexpr uint32_t kNone = AdjacentTriangle::kNoNeighbour;
    out.clear();
    // Three edges per triangle, in the triangles' order.
    std::vector<uint32_t> lesser, greater;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        out.push_back({{indices[i], indices[i + 1], indices[i + 2]}, {kNone, kNone, kNone}});
        for (const auto& [a, b] : kEdgeVertices) {
            lesser.push_back(std::min(indices[i + a], indices[i + b]));
            greater.push_back(std::max(indices[i + a], indices[i + b]));
        }
    }

    // Sorting makes the two sides of an edge adjacent.
    RadixSorter sorter;
    sorter.Sort(lesser, false);
    const std::vector<uint32_t>& order = sorter.Sort(greater, false);
    const auto isSameEdge = [&](uint32_t a, uint32_t b) {
        return lesser[a] == lesser[b] && greater[a] == greater[b];
    };
    for (size_t begin = 0, end; begin < order.size(); begin = end) {
        const uint32_t edge = order[begin];
        for (end = begin + 1; end < order.size() && isSameEdge(edge, order[end]);) ++end;
        if (end - begin > 2) return false;
        if (end - begin == 2)
            Link(out, edge / 3, order[begin + 1] / 3, lesser[edge], greater[edge], sameFacing);
    }
    return true;
}
