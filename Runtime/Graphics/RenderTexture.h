#pragma once

#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Math/Color.h"

// A texture that can be rendered into. Its device surface is created on first use.
class RenderTexture : public Texture {
    ENGINE_CLASS(RenderTexture, Texture, 84)
    ENGINE_FIELDS

    explicit RenderTexture(ObjectCreationMode mode);
    void Withdraw() override;

    TextureDimension GetDimension() const override;
    int32_t GetDataWidth() const override { return m_Width; }
    int32_t GetDataHeight() const override { return m_Height; }
    bool HasMipMap() const override { return false; }
    // The contents exist only on the device.
    void UploadToDevice() override {}

    // Changing any of these releases the surface; the next use creates a new one.
    void SetWidth(int32_t width);
    void SetHeight(int32_t height);
    // In bits: 0, 16 or 24; other values are rounded up.
    int32_t GetDepth() const;
    void SetDepth(int32_t bits);
    static DepthFormat GetDepthFormat(int32_t bits) {
        return bits <= 0 ? kDepthNone : bits <= 16 ? kDepth16Bits : kDepth24Bits;
    }
    void SetDepthFormat(DepthFormat format);
    int32_t GetColorFormat() const { return m_ColorFormat; }
    void SetColorFormat(int32_t format);
    bool IsPowerOfTwo() const { return m_IsPowerOfTwo; }
    void SetPowerOfTwo(bool isPowerOfTwo);
    bool IsCubemap() const { return m_IsCubemap; }
    void SetCubemap(bool isCubemap);
    bool UsesMipMap() const { return m_MipMap; }
    void SetMipMap(bool mipMap);
    // OpenGL ES has no border colours.
    void SetBorderColor(const ColorRGBAf&) {}

    bool Create();
    void Release();
    // Copies the active target's viewport, pixel for pixel, to the bottom left of this texture.
    void CopyFromViewport();
    bool IsCreated() const { return m_Surface.framebuffer != 0; }

    // The viewport that SetActive selects: all of the texture, unless a camera's image filters draw a part.
    void SetViewport(const RectInt& viewport) { m_Surface.viewport = viewport; }
    void ResetViewport() { SetViewport({0, 0, m_Surface.width, m_Surface.height}); }
    // Selects the render target (null for the screen) and its viewport. Returns false, and keeps the target,
    // if the texture cannot be created.
    static bool SetActive(RenderTexture* texture, int32_t cubeFace = -1);
    // Null for the screen.
    static RenderTexture* GetActive();
    // Selects the screen and releases the surfaces of all render textures.
    static void ReleaseAll();

    // Whether the device supports render textures and no script has disabled them.
    static bool IsEnabled();
    static void SetEnabled(bool isEnabled);

 private:
    template <class T>
    void Change(T& setting, T value);

    int32_t m_Width = 256;
    int32_t m_Height = 256;
    DepthFormat m_DepthFormat = kDepth16Bits;
    int32_t m_ColorFormat = 0;
    bool m_IsPowerOfTwo = true;
    bool m_MipMap = false;
    bool m_IsCubemap = false;
    RenderSurface m_Surface;
};

inline RenderTexture* GetActiveRenderTexture() {
    return RenderTexture::GetActive();
}
