#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/GfxDevice/VertexStream.h"

class GfxDeviceGLES;
struct Matrix4x4f;

// The part of a vertex buffer that one sub-mesh draws.
struct DrawRange {
    uint32_t firstByte = 0;  // of the first index
    uint32_t indexCount = 0;
    uint32_t isTriStrip = 0;
    uint32_t triangleCount = 0;
    uint32_t firstVertex = 0;
    uint32_t vertexCount = 0;
};

// A mesh's vertices and indices on the device. It keeps copies of its own, so whoever fills it may change or
// free the originals. Made by GfxDeviceGLES::CreateVBO and destroyed by GfxDeviceGLES::DeleteVBO.
class VBO {
 public:
    ~VBO();
    VBO(const VBO&) = delete;
    VBO& operator=(const VBO&) = delete;

    void UpdateVertexData(const VertexStreamDesc& stream);
    void UpdateIndexData(const VertexStreamDesc& stream);

    // Hands out the interleaved vertices for writing, up to UnmapVertexStream. False while there are none.
    bool MapVertexStream(VertexStreamDesc& stream);
    void UnmapVertexStream();
    // The device keeps what it is given.
    bool IsVertexBufferLost() const { return false; }

    // Draws with the state that is set, or records the draw while dynamic batching is on. Inputs whose
    // channel the buffer lacks take the device's constant. A range outside the buffer draws nothing.
    void DrawVBO(const VertexChannelBindings& bindings, const DrawRange& range);

    uint32_t GetChannelMask() const { return m_ChannelMask; }

 private:
    friend class GfxDeviceGLES;
    friend class DynamicBatching;

    explicit VBO(GfxDeviceGLES& device);
    void DrawNow(const VertexChannelBindings& bindings, const DrawRange& range, const Matrix4x4f& modelView);

    GfxDeviceGLES& m_Device;
    std::vector<uint8_t> m_Vertices;
    std::vector<uint8_t> m_Indices;
    uint32_t m_ChannelMask = 0;
    uint32_t m_Stride = 0;
    uint32_t m_VertexCount = 0;
    uint32_t m_IndexSize = 2;
    // One past the highest index.
    uint32_t m_ReferencedVertices = 0;
    // Names of the GL buffers.
    uint32_t m_VertexBuffer = 0;
    uint32_t m_IndexBuffer = 0;
    bool m_VerticesChanged = false;
    bool m_IndicesChanged = false;
};
