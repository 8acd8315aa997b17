#include "Runtime/Mesh/TriangleStrip.h"

#include <utility>

#include "Runtime/Mesh/TriangleStripper.h"

namespace {

template <typename Index, typename Visitor>
void VisitStripTriangles(const Index* strip, size_t count, Visitor visit) {
    for (size_t i = 2; i < count; ++i) {
        const Index a = strip[i - 2], b = strip[i - 1], c = strip[i];
        if (a == b || b == c || a == c) continue;
        if (i % 2 == 0) {
            visit(a, b, c);
        } else {
            visit(b, a, c);
        }
    }
}

template <typename Index>
size_t CountTriangles(const Index* strip, size_t count) {
    size_t triangles = 0;
    VisitStripTriangles(strip, count, [&](Index, Index, Index) { ++triangles; });
    return triangles;
}

}  // namespace

size_t CountStripTriangles(const uint16_t* strip, size_t count) {
    return CountTriangles(strip, count);
}
size_t CountStripTriangles(const uint32_t* strip, size_t count) {
    return CountTriangles(strip, count);
}

template <typename Index>
static void AppendTriangles(const Index* strip, size_t count, std::vector<uint32_t>& out) {
    VisitStripTriangles(strip, count, [&out](uint32_t a, uint32_t b, uint32_t c) {
        out.insert(out.end(), {a, b, c});
    });
}

void AppendStripAsTriangles(const uint16_t* strip, size_t count, std::vector<uint32_t>& out) {
    AppendTriangles(strip, count, out);
}
void AppendStripAsTriangles(const uint32_t* strip, size_t count, std::vector<uint32_t>& out) {
    AppendTriangles(strip, count, out);
}

bool Stripify(const uint32_t* indices, size_t count, std::vector<uint32_t>& out) {
    StripperOptions options;
    options.indices = {indices, count - count % 3};
    options.oneSided = true;
    options.fewestNeighboursFirst = true;
    options.connectAllStrips = true;

    TriangleStripper stripper;
    StripperResult result;
    if (!stripper.Init(options) || !stripper.Compute(result) || result.stripLengths.size() != 1) return false;
    out = std::move(result.stripIndices);
    return true;
}
