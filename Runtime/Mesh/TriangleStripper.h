#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Mesh/TriangleAdjacency.h"

struct StripperOptions {
    std::span<const uint32_t> indices;   // three a triangle
    bool oneSided = false;               // every triangle keeps its facing
    bool fewestNeighboursFirst = false;  // strips start in the corners, where later ones would not come by
    bool connectAllStrips = false;       // one strip, joined by triangles that draw nothing
};

struct StripperResult {
    std::vector<uint32_t> stripLengths;
    std::vector<uint32_t> stripIndices;  // all strips, one behind the other
};

// Cuts a surface of triangles into few long strips.
class TriangleStripper {
 public:
    // False when three triangles meet at an edge.
    bool Init(const StripperOptions& options);
    // False without a surface.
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
