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

// A mesh's vertices and indices on the device. It copies the data, so the caller may change or free the
// originals. Created by GfxDeviceGLES::CreateVBO and destroyed by GfxDeviceGLES::DeleteVBO.
class VBO {
 public:
    ~VBO();
    VBO(const VBO&) = delete;
    VBO& operator=(const VBO&) = delete;

    void UpdateVertexData(const VertexStreamDesc& stream);
    void UpdateIndexData(const VertexStreamDesc& stream);

    // Exposes the interleaved vertices for writing until UnmapVertexStream. Returns false if there are none.
    bool MapVertexStream(VertexStreamDesc& stream);
    void UnmapVertexStream();
    // This device never loses buffers.
    bool IsVertexBufferLost() const { return false; }

    // Draws with the current state, or records the draw during dynamic batching. Inputs whose channel the
    // buffer lacks use a constant value. A range outside the buffer draws nothing.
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
