#include "Runtime/Graphics/RenderTexture.h"

#include <algorithm>

#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(RenderTexture)

template <class Context>
void RenderTexture::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Width, "m_Width");
    transfer.Transfer(m_Height, "m_Height");
    transfer.Transfer(m_DepthFormat, "m_DepthFormat");
    transfer.Transfer(m_ColorFormat, "m_ColorFormat");
    transfer.Transfer(m_IsPowerOfTwo, "m_IsPowerOfTwo");
    transfer.Transfer(m_MipMap, "m_MipMap");
    transfer.Transfer(m_IsCubemap, "m_IsCubemap");
    transfer.Align();
}
IMPLEMENT_ENGINE_FIELDS(RenderTexture)

static RenderTexture* s_Active = nullptr;
static bool s_IsEnabled = true;

// A rendered image does not tile, so it is clamped by default.
RenderTexture::RenderTexture(ObjectCreationMode mode) : Texture(mode) {
    SetWrapMode(kTextureWrapClamp);
}

void RenderTexture::Withdraw() {
    Release();
    Super::Withdraw();
}

TextureDimension RenderTexture::GetDimension() const {
    if (m_IsCubemap) return kTextureDimensionCube;
    return m_IsPowerOfTwo ? kTextureDimension2D : kTextureDimensionRectangle;
}

template <class T>
void RenderTexture::Change(T& setting, T value) {
    if (setting == value) return;
    Release();
    setting = value;
    MarkChanged();
}

void RenderTexture::SetWidth(int32_t width) {
    Change(m_Width, width);
}

void RenderTexture::SetHeight(int32_t height) {
    Change(m_Height, height);
}

int32_t RenderTexture::GetDepth() const {
    static constexpr int32_t kBits[] = {0, 16, 24};
    return kBits[std::clamp(m_DepthFormat, kDepthNone, kDepth24Bits)];
}

void RenderTexture::SetDepth(int32_t bits) {
    SetDepthFormat(GetDepthFormat(bits));
}

void RenderTexture::SetDepthFormat(DepthFormat format) {
    Change(m_DepthFormat, format);
}

void RenderTexture::SetColorFormat(int32_t format) {
    Change(m_ColorFormat, format);
}

void RenderTexture::SetPowerOfTwo(bool isPowerOfTwo) {
    Change(m_IsPowerOfTwo, isPowerOfTwo);
}

void RenderTexture::SetCubemap(bool isCubemap) {
    Change(m_IsCubemap, isCubemap);
}

void RenderTexture::SetMipMap(bool mipMap) {
    Change(m_MipMap, mipMap);
}

bool RenderTexture::Create() {
    if (IsCreated()) return true;
    if (!gGfxDevice || !IsEnabled() || m_IsCubemap || IsDestroyed()) return false;
    if (m_Width < 1 || m_Height < 1 || m_Width > gGraphicsCaps.maxTextureSize ||
        m_Height > gGraphicsCaps.maxTextureSize) {
        ReportError("A render texture of " + std::to_string(m_Width) + " x " + std::to_string(m_Height) +
                        " pixels cannot be created",
                    this);
        return false;
    }
    if (!gGfxDevice->CreateRenderSurface(GetGLTextureName(), m_Width, m_Height, m_DepthFormat, m_Surface))
        return false;
    ApplySettings();
    return true;
}

void RenderTexture::Release() {
    if (s_Active == this) SetActive(nullptr);
    if (gGfxDevice && IsCreated()) gGfxDevice->DestroyRenderSurface(m_Surface);
}

void RenderTexture::CopyFromViewport() {
    if (Create()) gGfxDevice->CopyViewportTo(m_Surface);
}

bool RenderTexture::SetActive(RenderTexture* texture, int32_t) {
    if (texture && !texture->Create()) return false;
    s_Active = texture;
    if (gGfxDevice) gGfxDevice->SetRenderTarget(texture ? &texture->m_Surface : nullptr);
    return true;
}

RenderTexture* RenderTexture::GetActive() {
    return s_Active;
}

void RenderTexture::ReleaseAll() {
    SetActive(nullptr);
    std::vector<Object*> textures;
    FindAllDerivedObjects(kClassID, &textures);
    for (Object* texture : textures) static_cast<RenderTexture*>(texture)->Release();
}

bool RenderTexture::IsEnabled() {
    return s_IsEnabled && gGraphicsCaps.hasRenderTextures;
}

void RenderTexture::SetEnabled(bool isEnabled) {
    s_IsEnabled = isEnabled;
}
