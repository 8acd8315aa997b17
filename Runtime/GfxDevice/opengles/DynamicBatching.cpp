#include "Runtime/GfxDevice/opengles/DynamicBatching.h"

#include <cstring>
#include <utility>

#include "Runtime/GfxDevice/TransformVertices.h"
#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/Math/Matrix3x3.h"

// 16-bit indices reach no further.
constexpr uint32_t kMaxMergedVertices = 65536;
// A merged draw ends at this size, so that its vertices are still in the processor's cache when a software
// driver reads them. With four times as many, 2,000 cubes took a tenth longer.
constexpr uint32_t kFullBatchIndices = 3 * 1024;

void DynamicBatching::Record(VBO& vbo, const VertexChannelBindings& bindings, const DrawRange& range) {
    m_Draws.push_back({&vbo, bindings, range, view * matrix, key});
}

void DynamicBatching::Flush(GfxDeviceGLES& device, bool areScaled, bool canMerge) {
    if (m_Draws.empty()) return;
    m_Flushing.swap(m_Draws);
    const Draw* const end = m_Flushing.data() + m_Flushing.size();
    for (const Draw* draw = m_Flushing.data(); draw != end;) {
        if (IsSmall(*draw)) {
            draw = FlushSmall(device, draw, canMerge ? end : draw + 1, areScaled);
        } else {
            draw->vbo->DrawNow(draw->bindings, draw->range, draw->modelView);
            ++draw;
        }
    }
    m_Flushing.clear();
}

// Positions are always drawn, even by a pass that does not bind them.
uint32_t DynamicBatching::GetUsedChannels(const Draw& draw) {
    return draw.vbo->GetChannelMask() & (draw.bindings.GetSourceMask() | 1u << kChannelVertex);
}

bool DynamicBatching::IsSmall(const Draw& draw) {
    return !draw.range.isTriStrip &&
           std::cmp_less_equal(draw.range.vertexCount, gDynamicBatchingSettings.maxVerticesOfDraw) &&
           draw.vbo->m_IndexSize == 2 && !(draw.vbo->GetChannelMask() & 1u << kChannelTangent);
}

const DynamicBatching::Draw* DynamicBatching::FlushSmall(GfxDeviceGLES& device, const Draw* first,
                                                         const Draw* end, bool areScaled) {
    uint32_t channelMask = GetUsedChannels(*first);
    uint32_t vertexCount = first->range.vertexCount;
    uint32_t indexCount = first->range.indexCount;
    const Draw* last = first + 1;
    for (; last != end && indexCount < kFullBatchIndices; ++last) {
        vertexCount += last->range.vertexCount;
        if (vertexCount > kMaxMergedVertices || !IsSmall(*last) || last->key != first->key ||
            last->bindings != first->bindings || GetUsedChannels(*last) != channelMask)
            break;
        indexCount += last->range.indexCount;
    }
    const bool isMerged = last > first + 1;
    if (isMerged && gDynamicBatchingSettings.hidesMergedDraws) return last;
    // Texture coordinates may be generated from normals that the pass does not bind.
    if (!isMerged) channelMask = first->vbo->GetChannelMask();

    m_Vertices.clear();
    m_Indices.clear();
    for (const Draw* draw = first; draw != last; ++draw) AddVertices(*draw, channelMask);
    if (areScaled && channelMask & 1u << kChannelNormal) CorrectNormals(*first, channelMask);
    const uint32_t stride = GetInterleavedStride(channelMask);
    device.PrepareDraw({0, m_Vertices.data(), channelMask, stride}, first->bindings, Matrix4x4f::identity,
                       first->modelView);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(m_Indices.size()), GL_UNSIGNED_SHORT, m_Indices.data());
    device.FinishDraw(m_Indices.size() / 3, m_Vertices.size() / stride);
    if (isMerged) device.m_Stats.batchedDrawCalls += static_cast<int32_t>(last - first);
    return last;
}

void DynamicBatching::AddVertices(const Draw& draw, uint32_t channelMask) {
    const VBO& vbo = *draw.vbo;
    const DrawRange& range = draw.range;
    const uint32_t stride = GetInterleavedStride(channelMask);
    const uint32_t firstVertex = static_cast<uint32_t>(m_Vertices.size() / stride);
    const auto getMode = [&](VertexChannel channel) {
        if (!(vbo.GetChannelMask() >> channel & 1)) return kChannelAbsent;
        return channelMask >> channel & 1 ? kChannelCopied : kChannelSkipped;
    };
    m_Vertices.resize(m_Vertices.size() + range.vertexCount * stride);
    const uint8_t* source = vbo.m_Vertices.data() + range.firstVertex * vbo.m_Stride;
    TransformVertsWithChannelMask(draw.modelView, source, source + range.vertexCount * vbo.m_Stride,
                                  m_Vertices.data() + firstVertex * stride, getMode(kChannelNormal),
                                  getMode(kChannelColor), getMode(kChannelTexCoord0),
                                  getMode(kChannelTexCoord1));

    const auto* indices = reinterpret_cast<const uint16_t*>(vbo.m_Indices.data() + range.firstByte);
    for (uint32_t i = 0; i < range.indexCount; ++i)
        m_Indices.push_back(static_cast<uint16_t>(indices[i] - range.firstVertex + firstVertex));
}

// A scale turns a surface otherwise than a vector, and GL could no longer make up for the changed length.
void DynamicBatching::CorrectNormals(const Draw& draw, uint32_t channelMask) {
    Matrix3x3f matrix = Matrix3x3f::FromMatrix4x4(draw.modelView);
    if (!matrix.InvertTranspose()) return;
    const VBO& vbo = *draw.vbo;
    const uint8_t* source = vbo.m_Vertices.data() + draw.range.firstVertex * vbo.m_Stride +
                            GetInterleavedOffset(vbo.GetChannelMask(), kChannelNormal);
    const uint32_t stride = GetInterleavedStride(channelMask);
    uint8_t* target = m_Vertices.data() + GetInterleavedOffset(channelMask, kChannelNormal);
    for (uint32_t i = 0; i < draw.range.vertexCount; ++i) {
        Vector3f normal;
        std::memcpy(&normal, source + i * vbo.m_Stride, sizeof normal);
        normal = NormalizeVector3fSafe(matrix.MultiplyVector3(normal));
        std::memcpy(target + i * stride, &normal, sizeof normal);
    }
}
