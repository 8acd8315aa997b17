#include "Runtime/Camera/ImageFilters.h"

#include <algorithm>
#include <utility>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Shaders/EngineMaterial.h"

static const FastPropertyName kCopyTexture("_CopyTex");

namespace {

// Copies the image unchanged.
class CameraCopyFilter : public ImageFilter {
 public:
    void RenderImage(RenderTexture* source, RenderTexture* destination) override;
    int32_t GetSortIndex() override { return 100000; }
};

Material& GetBlitMaterial() {
    static EngineMaterial material(
        "Shader \"Hidden/BlitCopy\" { SubShader { Pass { ZTest Always Cull Off ZWrite Off "
        "SetTexture [_CopyTex] { combine texture } } } }");
    return material.Get();
}

void CameraCopyFilter::RenderImage(RenderTexture* source, RenderTexture* destination) {
    RenderTexture::SetActive(destination);
    GetGlobalPropertySheet()->SetTexture(kCopyTexture, source);
    gGfxDevice->PushMatrices();
    LoadOrthoProjection();
    if (GetBlitMaterial().SetPass(0)) DrawFullScreenQuad();
    gGfxDevice->PopMatrices();
}

CameraCopyFilter s_CopyFilter;

bool CanFilterImages() {
    return RenderTexture::IsEnabled() && gGraphicsCaps.hasImageEffects;
}

// A rectangle target doubles as one of the temporary textures if the camera covers it.
bool DoublesAsTemporary(const RenderTexture* target, int32_t width, int32_t height) {
    return target && target->GetDimension() == kTextureDimensionRectangle &&
           target->GetDataWidth() == width && target->GetDataHeight() == height;
}

}  // namespace

void CameraImageFilterChain::AddFilter(ImageFilter& filter) {
    if (m_IsAtWork) {
        m_AddedMeanwhile.push_back(&filter);
        return;
    }
    const int32_t sortIndex = filter.GetSortIndex();
    const auto comesLater = [sortIndex](ImageFilter* other) { return other->GetSortIndex() > sortIndex; };
    m_Filters.insert(std::find_if(m_Filters.begin(), m_Filters.end(), comesLater), &filter);
}

void CameraImageFilterChain::RemoveFilter(ImageFilter& filter) {
    std::erase(m_AddedMeanwhile, &filter);
    const auto place = std::find(m_Filters.begin(), m_Filters.end(), &filter);
    if (place == m_Filters.end()) return;
    if (m_IsAtWork) {
        *place = nullptr;
    } else {
        m_Filters.erase(place);
    }
}

void CameraImageFilterChain::RemoveAllFilters() {
    m_AddedMeanwhile.clear();
    m_Filters.assign(m_IsAtWork ? m_Filters.size() : 0, nullptr);
}

// A grab pass samples the image as a texture, so a chain without filters gets one that only copies.
void CameraImageFilterChain::UpdateCopyFilter(bool allowsCopy) {
    if (GetRenderBufferManager().IsCameraImageCopyNeeded() && allowsCopy) {
        if (m_Filters.empty()) m_Filters.push_back(&s_CopyFilter);
    } else if (m_Filters.size() == 1 && m_Filters.front() == &s_CopyFilter) {
        m_Filters.clear();
    }
}

void CameraImageFilterChain::Prepare(RenderTexture* target, int32_t width, int32_t height, bool allowsCopy) {
    ReleaseTemporaries();
    if (!CanFilterImages()) return;
    UpdateCopyFilter(allowsCopy);
    if (m_Filters.empty()) return;

    // The scene is rendered into the temporary that has a depth buffer.
    RenderBufferManager& buffers = GetRenderBufferManager();
    const bool needsOne = m_Filters.size() == 1 || DoublesAsTemporary(target, width, height);
    const size_t withDepth = needsOne ? 0 : 1 - m_Filters.size() % 2;
    m_Temporaries[withDepth] = buffers.GetTempBuffer(width, height, kDepth24Bits);
    if (!needsOne) m_Temporaries[1 - withDepth] = buffers.GetTempBuffer(width, height, kDepthNone);
    m_IsAtWork = m_Temporaries[0] && (needsOne || m_Temporaries[1]);
    if (!m_IsAtWork) ReleaseTemporaries();
}

RenderTexture* CameraImageFilterChain::GetTarget(size_t index, RenderTexture* target) const {
    const size_t remaining = m_Filters.size() - index;
    if (!m_IsAtWork || remaining == 0) return target;
    if (remaining % 2 == 1) return m_Temporaries[0];
    return m_Temporaries[1].IsNull() ? target : m_Temporaries[1].Resolve();
}

void CameraImageFilterChain::Run(RenderTexture* target, const RectInt& viewport) {
    if (!m_IsAtWork) return;
    if (target && target->Create()) target->SetViewport(viewport);
    for (size_t i = 0; i < m_Filters.size(); ++i) {
        ImageFilter& filter = m_Filters[i] ? *m_Filters[i] : s_CopyFilter;
        filter.RenderImage(GetTarget(i, target), GetTarget(i + 1, target));
    }
    if (target) target->ResetViewport();
}

void CameraImageFilterChain::ReleaseTemporaries() {
    for (PPtr<RenderTexture>& temporary : m_Temporaries) {
        if (RenderTexture* texture = temporary) GetRenderBufferManager().ReleaseTempBuffer(texture);
        temporary = nullptr;
    }
    m_IsAtWork = false;
    std::erase(m_Filters, nullptr);
    for (ImageFilter* filter : std::exchange(m_AddedMeanwhile, {})) AddFilter(*filter);
}
