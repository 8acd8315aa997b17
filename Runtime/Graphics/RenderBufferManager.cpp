#include "Runtime/Graphics/RenderBufferManager.h"

#include <utility>

#include "Platform/Window.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderTexture.h"

constexpr int32_t kMaxIdleFrames = 5;

static RenderTexture* Resolve(int32_t texture) {
    return PPtr<RenderTexture>::FromInstanceID(texture);
}

RenderBufferManager& GetRenderBufferManager() {
    static RenderBufferManager manager;
    return manager;
}

// The size of the viewport as the player sees it.
static void GetPictureSize(int32_t& width, int32_t& height) {
    const RectInt& viewport = gGfxDevice->GetViewport();
    width = viewport.width;
    height = viewport.height;
    if (gGfxDevice->IsScreenTarget() && Platform::IsLandscape(Platform::GetOrientation()))
        std::swap(width, height);
}

RenderTexture* RenderBufferManager::GetTempBuffer(int32_t width, int32_t height, DepthFormat depthFormat,
                                                  int32_t colorFormat, bool isCubemap, bool isPowerOfTwo) {
    if (!gGfxDevice || !RenderTexture::IsEnabled()) return nullptr;
    if (width < 1 || height < 1) GetPictureSize(width, height);
    const Format format{width, height, depthFormat, colorFormat, isCubemap, isPowerOfTwo};
    for (Buffer& buffer : m_Buffers) {
        if (buffer.isTaken || buffer.format != format) continue;
        if (RenderTexture* texture = Resolve(buffer.texture)) {
            buffer.isTaken = true;
            return texture;
        }
    }

    RenderTexture* texture = NewObject<RenderTexture>();
    texture->SetHideFlags(kHideFlagDontUnload);
    texture->SetWidth(width);
    texture->SetHeight(height);
    texture->SetDepthFormat(depthFormat);
    texture->SetColorFormat(colorFormat);
    texture->SetCubemap(isCubemap);
    texture->SetPowerOfTwo(isPowerOfTwo);
    if (!texture->Create()) {
        DestroyObjectNow(texture);
        return nullptr;
    }
    m_Buffers.push_back({format, texture->GetInstanceID(), m_Frame, true});
    return texture;
}

void RenderBufferManager::ReleaseTempBuffer(RenderTexture* texture) {
    for (Buffer& buffer : m_Buffers) {
        if (!texture || buffer.texture != texture->GetInstanceID()) continue;
        buffer.isTaken = false;
        buffer.lastUse = m_Frame;
    }
}

void RenderBufferManager::GarbageCollect() {
    ++m_Frame;
    std::erase_if(m_Buffers, [this](const Buffer& buffer) {
        RenderTexture* texture = Resolve(buffer.texture);
        if (texture && (buffer.isTaken || m_Frame - buffer.lastUse <= kMaxIdleFrames)) return false;
        if (texture) DestroyObjectNow(texture);
        return true;
    });
}

void RenderBufferManager::Cleanup() {
    for (const Buffer& buffer : m_Buffers)
        if (RenderTexture* texture = Resolve(buffer.texture)) DestroyObjectNow(texture);
    m_Buffers.clear();
}
