#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/GfxDevice/VertexStream.h"

class GfxDeviceGLES;

enum DynamicRenderMode : int32_t {
    kDrawIndexedTriangles = 0,
    kDrawTriangleStrip = 1,
    kDrawQuads = 2,  // four vertices each
    kDrawLines = 3,  // two vertices each
};

// A buffer for geometry that is rebuilt for each draw: particles, text, GUI. It holds one chunk at a time:
// call GetChunk, fill it, call ReleaseChunk, then DrawChunk once per pass.
class DynamicVBO {
 public:
    // The most that 16-bit indices can address.
    static constexpr uint32_t kMaxChunkVertices = 65535;

    explicit DynamicVBO(GfxDeviceGLES& device) : m_Device(device) {}

    // Vertices are interleaved with the channels of the mask, and indices have 16 bits. Returns false for
    // more than kMaxChunkVertices vertices.
    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices,
                  DynamicRenderMode renderMode, void** vertices, void** indices);
    void ReleaseChunk(uint32_t vertexCount, uint32_t indexCount);
    void DrawChunk(const VertexChannelBindings& bindings);

 private:
    void MakeQuadIndices(uint32_t quadCount);

    GfxDeviceGLES& m_Device;
    std::vector<uint8_t> m_Vertices;
    std::vector<uint16_t> m_Indices;
    // 0 1 2, 0 2 3, 4 5 6, ...: quads as triangles.
    std::vector<uint16_t> m_QuadIndices;
    uint32_t m_ChannelMask = 0;

    uint32_t m_VertexCount = 0;
    uint32_t m_IndexCount = 0;
    DynamicRenderMode m_RenderMode = kDrawIndexedTriangles;
};
