#include "Runtime/GfxDevice/opengles/DynamicVBO.h"

#include <algorithm>

#include "Runtime/GfxDevice/opengles/DeviceState.h"

bool DynamicVBO::GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices,
                          DynamicRenderMode renderMode, void** vertices, void** indices) {
    if (maxVertices > kMaxChunkVertices) return false;
    m_ChannelMask = channelMask;
    m_RenderMode = renderMode;
    m_VertexCount = m_IndexCount = 0;
    // The buffers never shrink, so later chunks rarely allocate.
    m_Vertices.resize(std::max<size_t>(m_Vertices.size(), maxVertices * GetInterleavedStride(channelMask)));
    m_Indices.resize(std::max<size_t>(m_Indices.size(), maxIndices));
    *vertices = m_Vertices.data();
    if (indices) *indices = m_Indices.data();
    return true;
}

void DynamicVBO::ReleaseChunk(uint32_t vertexCount, uint32_t indexCount) {
    m_VertexCount = vertexCount;
    m_IndexCount = indexCount;
}

void DynamicVBO::MakeQuadIndices(uint32_t quadCount) {
    for (size_t quad = m_QuadIndices.size() / 6; quad < quadCount; ++quad)
        for (const int corner : {0, 1, 2, 0, 2, 3})
            m_QuadIndices.push_back(static_cast<uint16_t>(quad * 4 + corner));
}

void DynamicVBO::DrawChunk(const VertexChannelBindings& bindings) {
    if (m_VertexCount == 0 || (m_RenderMode == kDrawIndexedTriangles && m_IndexCount == 0)) return;
    // Recorded draws were issued earlier, so they are drawn first.
    m_Device.FlushRetainedDrawCalls();
    const uint32_t stride = GetInterleavedStride(m_ChannelMask);
    m_Device.PrepareDraw({0, m_Vertices.data(), m_ChannelMask, stride}, bindings, m_Device.GetWorldMatrix());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    size_t triangleCount = 0;
    switch (m_RenderMode) {
        case kDrawIndexedTriangles:
            triangleCount = m_IndexCount / 3;
            glDrawElements(GL_TRIANGLES, m_IndexCount, GL_UNSIGNED_SHORT, m_Indices.data());
            break;
        case kDrawTriangleStrip:
            triangleCount = m_VertexCount - 2;
            glDrawArrays(GL_TRIANGLE_STRIP, 0, m_VertexCount);
            break;
        case kDrawQuads:
            triangleCount = m_VertexCount / 4 * 2;
            MakeQuadIndices(m_VertexCount / 4);
            glDrawElements(GL_TRIANGLES, m_VertexCount / 4 * 6, GL_UNSIGNED_SHORT, m_QuadIndices.data());
            break;
        case kDrawLines:
            glDrawArrays(GL_LINES, 0, m_VertexCount);
            break;
    }
    m_Device.FinishDraw(triangleCount, m_VertexCount);
}
