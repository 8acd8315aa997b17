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

// Geometry that is made anew for each draw: particles, text, GUI. One chunk at a time: GetChunk, fill it,
// ReleaseChunk, then DrawChunk as often as there are passes.
class DynamicVBO {
 public:
    explicit DynamicVBO(GfxDeviceGLES& device) : m_Device(device) {}

    // Vertices hold the channels of the mask one after the other: position 12 bytes, colour 4, first texture
    // coordinates 8. Indices are 16 bits wide. False when so much cannot be had; an index reaches 65535
    // vertices.
    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, int32_t renderMode,
                  void** vertices, void** indices);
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
    uint32_t m_MaxVertices = 0;
    uint32_t m_MaxIndices = 0;
    uint32_t m_VertexCount = 0;
    uint32_t m_IndexCount = 0;
    int32_t m_RenderMode = kDrawIndexedTriangles;
};
