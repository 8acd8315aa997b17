#include <cstring>

#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"

void GfxDeviceGLES::ImmediateBegin(DynamicRenderMode mode) {
    m_State->immediate = {};
    m_State->immediate.mode = mode;
}

void GfxDeviceGLES::ImmediateTexCoordAll(float x, float y, float) {
    m_State->immediate.next.texCoord = {x, y};
}

void GfxDeviceGLES::ImmediateVertex(float x, float y, float z) {
    m_State->immediate.next.position = {x, y, z};
    m_State->immediate.vertices.push_back(m_State->immediate.next);
}

void GfxDeviceGLES::ImmediateEnd() {
    const ImmediateVertices& immediate = m_State->immediate;
    static_assert(sizeof(ImmediateVertices::Vertex) == sizeof(Vector3f) + sizeof(Vector2f),
                  "as the dynamic buffer interleaves them");
    constexpr uint32_t kChannels = 1u << kChannelVertex | 1u << kChannelTexCoord0;
    void* vertices = nullptr;
    const uint32_t count = static_cast<uint32_t>(immediate.vertices.size());
    if (count == 0 || !GetDynamicVBO().GetChunk(kChannels, count, 0, immediate.mode, &vertices, nullptr))
        return;
    std::memcpy(vertices, immediate.vertices.data(), count * sizeof(ImmediateVertices::Vertex));

    VertexChannelBindings bindings;
    bindings.Bind(kChannelVertex, kTargetVertex);
    for (int32_t unit = 0; unit < kMaxTextureUnits; ++unit)
        bindings.Bind(kChannelTexCoord0, kTargetTexCoord0 + unit);
    GetDynamicVBO().ReleaseChunk(count, 0);
    GetDynamicVBO().DrawChunk(bindings);
}
