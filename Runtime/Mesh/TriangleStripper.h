#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Mesh/TriangleAdjacency.h"

struct StripperOptions {
    std::span<const uint32_t> indices;   // three per triangle
    bool oneSided = false;               // every triangle keeps its winding
    bool fewestNeighboursFirst = false;  // start in corners, which later strips would miss
    bool connectAllStrips = false;       // one strip, joined by degenerate triangles
};

struct StripperResult {
    std::vector<uint32_t> stripLengths;
    std::vector<uint32_t> stripIndices;  // all strips, back to back
};

// Cuts a surface of triangles into few long strips.
class TriangleStripper {
 public:
    // Returns false if more than two triangles share an edge.
    bool Init(const StripperOptions& options);
    // Returns false if there are no triangles.
    bool Compute(StripperResult& result);

 private:
    struct Strip {
        std::vector<uint32_t> vertices;
        std::vector<uint32_t> triangles;
        size_t forwardLength = 0;  // the vertices from the start triangle to the strip's first end
    };

    std::vector<uint32_t> ComputeStartOrder() const;
    Strip FindBestStrip(uint32_t triangle);
    Strip GrowStrip(uint32_t triangle, uint32_t oldest, uint32_t middle);
    void Track(uint32_t triangle, uint32_t oldest, uint32_t middle, Strip& strip);
    static void KeepFacing(Strip& strip);
    void ConnectStrips(StripperResult& result) const;

    StripperOptions m_Options;
    std::vector<AdjacentTriangle> m_Triangles;
    std::vector<bool> m_Used;
};
