#include "Runtime/Camera/RenderLayers/HaloManager.h"

#include <algorithm>
#include <cmath>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Shaders/EngineMaterial.h"
#include "Runtime/Shaders/RenderQueues.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(HaloManager)

// Halos write no depth, so transparent objects that were drawn later would cover those in front of them.
constexpr int32_t kHaloQueue = kTransparentQueue + 1;

HaloManager& GetHaloManager() {
    return *static_cast<HaloManager*>(GetManagerBySlot(kHaloManagerSlot));
}

HaloManager::HaloManager(ObjectCreationMode mode) : LevelGameManager(mode) {
    if (PeekManagerBySlot(kRenderManagerSlot)) GetRenderManager().AddRenderable(*this, kHaloQueue);
}

void HaloManager::Withdraw() {
    if (PeekManagerBySlot(kRenderManagerSlot)) GetRenderManager().RemoveRenderable(*this);
    Super::Withdraw();
}

int32_t HaloManager::AddHalo() {
    const int32_t handle = m_Halos.empty() ? 1 : m_Halos.back().handle + 1;
    m_Halos.push_back({handle, {}});
    return handle;
}

void HaloManager::UpdateHalo(int32_t handle, const HaloDescription& halo) {
    for (Entry& entry : m_Halos)
        if (entry.handle == handle) entry.halo = halo;
}

void HaloManager::RemoveHalo(int32_t handle) {
    std::erase_if(m_Halos, [handle](const Entry& entry) { return entry.handle == handle; });
}

namespace {

Material& GetHaloMaterial() {
    static EngineMaterial material(
        "Shader \"__Builtin/Halo\" { SubShader { Tags {\"RenderType\"=\"Overlay\"} ZWrite off Cull off "
        "Fog { Color (0,0,0,0) } Blend OneMinusDstColor One AlphaTest Greater 0 ColorMask RGB "
        "Pass { BindChannels { Bind \"Vertex\", vertex Bind \"Color\", color Bind \"TexCoord\", texcoord0 } "
        "SetTexture [_HaloFalloff] { combine primary * texture alpha, texture alpha } } } }");
    return material.Get();
}

struct HaloVertex {
    Vector3f position;
    ColorRGBA32 color;
    float u, v;
};

// A vertex position, in half widths and heights from the halo's bottom left corner.
struct Corner {
    int8_t x, y;
};

// A fan of eight triangles around the centre, as a strip. The centre is repeated at both ends to join the
// next halo with degenerate triangles.
constexpr Corner kCenter{1, 1};
constexpr Corner kStrip[] = {kCenter, kCenter, {0, 1},  kCenter, {0, 0},  kCenter, {1, 0},
                             kCenter, {2, 0},  kCenter, {2, 1},  kCenter, {2, 2},  kCenter,
                             {1, 2},  kCenter, {0, 2},  kCenter, {0, 1},  kCenter, kCenter};
constexpr uint32_t kVerticesPerHalo = std::size(kStrip);
// The most that fit in one chunk of the dynamic buffer.
constexpr size_t kMaxHalos = DynamicVBO::kMaxChunkVertices / kVerticesPerHalo;

// A halo fades out once the camera is nearer than twice its size.
ColorRGBA32 GetFadedColor(const HaloDescription& halo, float distance) {
    if (distance >= 2 * halo.size) return halo.color;
    const int32_t fade = static_cast<int32_t>(std::round(255 * distance / halo.size - 255));
    const auto scale = [fade](uint8_t channel) { return static_cast<uint8_t>(channel * fade >> 8); };
    return {scale(halo.color.r), scale(halo.color.g), scale(halo.color.b), scale(halo.color.a)};
}

HaloVertex* AppendHalo(const HaloDescription& halo, const Vector3f& center, HaloVertex* vertices) {
    // The fan's centre is offset towards the camera.
    constexpr float kCenterOffset = 0.333f;
    const ColorRGBA32 color = GetFadedColor(halo, -center.z);
    for (const Corner& corner : kStrip) {
        const bool isCenter = corner.x == kCenter.x && corner.y == kCenter.y;
        const Vector3f offset{static_cast<float>(corner.x - 1), static_cast<float>(corner.y - 1),
                              isCenter ? kCenterOffset : 0};
        *vertices++ = {center + offset * halo.size, color, corner.x * 0.5f, corner.y * 0.5f};
    }
    return vertices;
}

}  // namespace

void HaloManager::Render(int32_t, Shader* replacementShader, const std::string& replacementTag) {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (m_Halos.empty() || !camera) return;
    Material& material = GetHaloMaterial();
    int32_t subShader;
    Shader* shader =
        ResolveReplacementShader(*material.GetShader(), replacementShader, replacementTag, subShader);
    if (!shader) return;

    constexpr uint32_t kChannels = 1 << kChannelVertex | 1 << kChannelColor | 1 << kChannelTexCoord0;
    const size_t count = std::min(m_Halos.size(), kMaxHalos);
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    void* vertices;
    void* indices;
    if (!buffer.GetChunk(kChannels, static_cast<uint32_t>(count) * kVerticesPerHalo, 0, kDrawTriangleStrip,
                         &vertices, &indices))
        return;
    HaloVertex* const first = static_cast<HaloVertex*>(vertices);
    HaloVertex* next = first;
    for (size_t i = 0; i < count; ++i) {
        const HaloDescription& halo = m_Halos[i].halo;
        const Vector3f center = camera->GetWorldToCameraMatrix().MultiplyPoint3(halo.position);
        if (-center.z >= halo.size && (camera->GetCullingMask() & halo.layerMask))
            next = AppendHalo(halo, center, next);
    }
    buffer.ReleaseChunk(static_cast<uint32_t>(next - first), 0);
    if (next == first) return;

    gGfxDevice->PushWorldMatrix();
    gGfxDevice->LoadIdentityWorld();
    gGfxDevice->SetPolygonOffsetBias(0, 0);
    if (material.SetPassWithShader(0, *shader, subShader)) buffer.DrawChunk(GetCurrentPassChannelBindings());
    gGfxDevice->PopWorldMatrix();
}
