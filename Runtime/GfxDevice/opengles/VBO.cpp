#include "Runtime/GfxDevice/opengles/VBO.h"

#include <algorithm>

#include "Runtime/GfxDevice/opengles/DeviceState.h"

VBO::VBO(GfxDeviceGLES& device) : m_Device(device) {}

VBO::~VBO() {
    const GLuint buffers[] = {m_VertexBuffer, m_IndexBuffer};
    glDeleteBuffers(2, buffers);
}

void VBO::UpdateVertexData(const VertexStreamDesc& stream) {
    // Recorded draws must use the old vertices.
    m_Device.FlushRetainedDrawCalls();
    m_ChannelMask = GetVertexChannelMask(stream);
    m_Vertices.resize(GetVertexStride(stream));
    m_Stride = BuildVertexStreamFormat(stream, m_Vertices.data());
    m_VertexCount = stream.vertexCount;
    m_VerticesChanged = true;
}

template <class Index>
static uint32_t CountReferencedVertices(const std::vector<uint8_t>& indices) {
    const auto* first = reinterpret_cast<const Index*>(indices.data());
    const auto* end = first + indices.size() / sizeof(Index);
    return first == end ? 0 : *std::max_element(first, end) + 1u;
}

void VBO::UpdateIndexData(const VertexStreamDesc& stream) {
    m_Device.FlushRetainedDrawCalls();
    const auto* indices = static_cast<const uint8_t*>(stream.indices);
    m_IndexSize = stream.indexSize;
    m_Indices.assign(indices, indices + static_cast<size_t>(stream.indexCount) * stream.indexSize);
    m_ReferencedVertices = m_IndexSize == 2 ? CountReferencedVertices<uint16_t>(m_Indices)
                                            : CountReferencedVertices<uint32_t>(m_Indices);
    m_IndicesChanged = true;
}

bool VBO::MapVertexStream(VertexStreamDesc& stream) {
    if (m_Vertices.empty()) return false;
    m_Device.FlushRetainedDrawCalls();
    stream = {};
    for (int32_t channel = 0; channel < kVertexChannelCount; ++channel) {
        if (!(m_ChannelMask >> channel & 1)) continue;
        stream.channels[channel] = m_Vertices.data() + GetInterleavedOffset(m_ChannelMask, channel);
        stream.strides[channel] = static_cast<uint16_t>(m_Stride);
    }
    stream.vertexCount = m_VertexCount;
    return true;
}

void VBO::UnmapVertexStream() {
    m_VerticesChanged = true;
}

void VBO::DrawVBO(const VertexChannelBindings& bindings, const DrawRange& range) {
    const bool isInside =
        range.firstByte + static_cast<size_t>(range.indexCount) * m_IndexSize <= m_Indices.size() &&
        m_ReferencedVertices <= m_VertexCount &&
        static_cast<size_t>(range.firstVertex) + range.vertexCount <= m_VertexCount;
    if (range.indexCount == 0 || !isInside || !(m_ChannelMask & 1u << kChannelVertex)) return;
    DynamicBatching& batching = m_Device.m_State->batching;
    if (batching.isRecording)
        batching.Record(*this, bindings, range);
    else
        DrawNow(bindings, range, m_Device.GetWorldMatrix());
}

// Binds the GL buffer, and uploads the data if it has changed.
static void UploadBuffer(GLenum target, GLuint& buffer, const std::vector<uint8_t>& data, bool& hasChanged) {
    if (buffer == 0) glGenBuffers(1, &buffer);
    glBindBuffer(target, buffer);
    if (hasChanged) glBufferData(target, static_cast<GLsizeiptr>(data.size()), data.data(), GL_STATIC_DRAW);
    hasChanged = false;
}

void VBO::DrawNow(const VertexChannelBindings& bindings, const DrawRange& range,
                  const Matrix4x4f& modelView) {
    UploadBuffer(GL_ARRAY_BUFFER, m_VertexBuffer, m_Vertices, m_VerticesChanged);
    UploadBuffer(GL_ELEMENT_ARRAY_BUFFER, m_IndexBuffer, m_Indices, m_IndicesChanged);
    m_Device.PrepareDraw({m_VertexBuffer, nullptr, m_ChannelMask, m_Stride}, bindings, modelView);
    glDrawElements(range.isTriStrip ? GL_TRIANGLE_STRIP : GL_TRIANGLES,
                   static_cast<GLsizei>(range.indexCount),
                   m_IndexSize == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(static_cast<uintptr_t>(range.firstByte)));
    m_Device.FinishDraw(range.triangleCount, range.vertexCount);
}
