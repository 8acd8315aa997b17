#pragma once

#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Math/Color.h"

// A texture that cameras draw into. Its surface on the device is made when it is first used.
class RenderTexture : public Texture {
    ENGINE_CLASS(RenderTexture, Texture, 84)
    ENGINE_FIELDS

    explicit RenderTexture(ObjectCreationMode mode);
    void Withdraw() override;

    int32_t GetDimension() const override;
    int32_t GetDataWidth() const override { return m_Width; }
    int32_t GetDataHeight() const override { return m_Height; }
    bool HasMipMap() const override { return false; }
    // Its picture is made on the device.
    void UploadToDevice() override {}

    // Changing any of these gives the surface up; the next use makes a new one.
    void SetWidth(int32_t width);
    void SetHeight(int32_t height);
    // In bits: 0, 16 or 24; other values take the next larger one.
    int32_t GetDepth() const;
    void SetDepth(int32_t bits);
    // 0 without a depth buffer, 1 with 16 bits, 2 with 24.
    static int32_t GetDepthFormat(int32_t bits) { return bits <= 0 ? 0 : bits <= 16 ? 1 : 2; }
    int32_t GetColorFormat() const { return m_ColorFormat; }
    void SetColorFormat(int32_t format);
    bool IsPowerOfTwo() const { return m_IsPowerOfTwo; }
    void SetPowerOfTwo(bool isPowerOfTwo);
    bool IsCubemap() const { return m_IsCubemap; }
    void SetCubemap(bool isCubemap);
    bool UsesMipMap() const { return m_MipMap; }
    void SetMipMap(bool mipMap);
    // The device has no borders.
    void SetBorderColor(const ColorRGBAf&) {}

    bool Create();
    void Release();
    // Copies the active target's viewport, pixel for pixel, to the bottom left of this texture.
    void CopyFromViewport();
    bool IsCreated() const { return m_Surface.framebuffer != 0; }

    // Makes a render texture, or the screen with null, the target of drawing, with a viewport over all of it.
    // False, with the target as it was, when the texture cannot be created.
    static bool SetActive(RenderTexture* texture, int32_t cubeFace = -1);
    // Null for the screen.
    static RenderTexture* GetActive();
    // Makes the screen the target and gives all surfaces up.
    static void ReleaseAll();

    // Whether render textures can be used: the device has them and nobody switched them off.
    static bool IsEnabled();
    static void SetEnabled(bool isEnabled);

 private:
    template <class T>
    void Change(T& setting, T value);

    int32_t m_Width = 256;
    int32_t m_Height = 256;
    int32_t m_DepthFormat = 1;
    int32_t m_ColorFormat = 0;
    bool m_IsPowerOfTwo = true;
    bool m_MipMap = false;
    bool m_IsCubemap = false;
    RenderSurface m_Surface;
};

inline RenderTexture* GetActiveRenderTexture() {
    return RenderTexture::GetActive();
}
