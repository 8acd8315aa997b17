#include "Runtime/Mesh/TriangleStripper.h"

#include <algorithm>

#include "Runtime/Mesh/RadixSorter.h"

bool TriangleStripper::Init(const StripperOptions& options) {
    m_Options = options;
    if (BuildTriangleAdjacency(options.indices, options.oneSided, m_Triangles)) return true;
    m_Triangles.clear();
    return false;
}

bool TriangleStripper::Compute(StripperResult& result) {
    result = {};
    if (m_Triangles.empty()) return false;
    m_Used.assign(m_Triangles.size(), false);
    for (const uint32_t start : ComputeStartOrder()) {
        if (m_Used[start]) continue;
        Strip strip = FindBestStrip(start);
        for (const uint32_t triangle : strip.triangles) m_Used[triangle] = true;
        if (m_Options.oneSided) KeepFacing(strip);
        result.stripLengths.push_back(static_cast<uint32_t>(strip.vertices.size()));
        result.stripIndices.insert(result.stripIndices.end(), strip.vertices.begin(), strip.vertices.end());
    }
    if (m_Options.connectAllStrips) ConnectStrips(result);
    return true;
}

std::vector<uint32_t> TriangleStripper::ComputeStartOrder() const {
    // Equal keys leave the triangles in their own order.
    std::vector<uint32_t> keys(m_Triangles.size(), 0);
    if (m_Options.fewestNeighboursFirst)
        std::transform(m_Triangles.begin(), m_Triangles.end(), keys.begin(),
                       [](const AdjacentTriangle& triangle) { return triangle.CountNeighbours(); });
    return RadixSorter().Sort(keys, false);
}

// The longest of the strips that cross the triangle in the three possible directions.
TriangleStripper::Strip TriangleStripper::FindBestStrip(uint32_t triangle) {
    const uint32_t(&v)[3] = m_Triangles[triangle].vertices;
    Strip best;
    for (const auto& [oldest, middle] :
         {std::pair(v[0], v[1]), std::pair(v[2], v[0]), std::pair(v[1], v[2])}) {
        Strip strip = GrowStrip(triangle, oldest, middle);
        if (strip.vertices.size() > best.vertices.size()) best = std::move(strip);
    }
    return best;
}

// Grows the strip from the triangle to one end, reverses it and continues to the other end.
TriangleStripper::Strip TriangleStripper::GrowStrip(uint32_t triangle, uint32_t oldest, uint32_t middle) {
    Strip strip;
    Track(triangle, oldest, middle, strip);
    strip.forwardLength = strip.vertices.size();
    std::reverse(strip.vertices.begin(), strip.vertices.end());
    std::reverse(strip.triangles.begin(), strip.triangles.end());

    // The start triangle is now the last; the second pass writes it again.
    const size_t start = strip.forwardLength - 3;
    const uint32_t first = strip.vertices[start], second = strip.vertices[start + 1];
    strip.vertices.resize(start);
    strip.triangles.resize(start);
    Track(triangle, first, second, strip);

    // Only the best strip keeps its triangles.
    for (const uint32_t used : strip.triangles) m_Used[used] = false;
    return strip;
}

// Appends triangles until there is no unused neighbour. The first is entered across the edge from oldest to
// middle.
void TriangleStripper::Track(uint32_t triangle, uint32_t oldest, uint32_t middle, Strip& strip) {
    strip.vertices.insert(strip.vertices.end(), {oldest, middle});
    do {
        const AdjacentTriangle& current = m_Triangles[triangle];
        const uint32_t newest = current.GetVertexOpposite(current.FindEdge(oldest, middle));
        strip.vertices.push_back(newest);
        strip.triangles.push_back(triangle);
        m_Used[triangle] = true;
        triangle = current.neighbours[current.FindEdge(middle, newest)];
        oldest = middle;
        middle = newest;
    } while (triangle != AdjacentTriangle::kNoNeighbour && !m_Used[triangle]);
}

// Reversing the strip while it grew flipped its start triangle. Drawing flips it back if it is at an odd
// position; otherwise the strip is reversed again, and shifted by one if that leaves it at an odd position.
void TriangleStripper::KeepFacing(Strip& strip) {
    if (strip.forwardLength % 2 == 0) return;
    std::vector<uint32_t>& vertices = strip.vertices;
    if (vertices.size() < 5) {
        std::swap(vertices[1], vertices[2]);
        return;
    }
    const bool endsAtOddPlace = (vertices.size() - strip.forwardLength) % 2 != 0;
    std::reverse(vertices.begin(), vertices.end());
    if (endsAtOddPlace) vertices.insert(vertices.begin(), vertices.front());
}

void TriangleStripper::ConnectStrips(StripperResult& result) const {
    std::vector<uint32_t> joined;
    const uint32_t* strip = result.stripIndices.data();
    for (const uint32_t length : result.stripLengths) {
        const uint32_t* begin = strip;
        strip += length;
        if (!joined.empty()) {
            joined.insert(joined.end(), {joined.back(), *begin});
            // A strip must start at an even position to keep its winding.
            if (m_Options.oneSided && joined.size() % 2 != 0) {
                if (begin[0] == begin[1]) {
                    ++begin;
                } else {
                    joined.push_back(*begin);
                }
            }
        }
        joined.insert(joined.end(), begin, strip);
    }
    result.stripLengths = {static_cast<uint32_t>(joined.size())};
    result.stripIndices = std::move(joined);
}
