#pragma once

#include <vector>

#include "Runtime/Graphics/Texture.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Rect.h"

// A texture that keeps its pixels in memory, with their mip levels. It has one image; derived classes have
// more.
class Texture2D : public Texture {
    ENGINE_CLASS(Texture2D, Texture, 28)
    ENGINE_FIELDS

    using Texture::Texture;

    void OnDataReady(DataReadyMode mode) override;

    TextureDimension GetDimension() const override;
    int32_t GetDataWidth() const override { return m_Width; }
    int32_t GetDataHeight() const override { return m_Height; }
    int32_t GetGLWidth() const override { return m_GLWidth; }
    int32_t GetGLHeight() const override { return m_GLHeight; }
    bool HasMipMap() const override { return m_HasMipMap; }
    bool HasMipMapOnDevice() const override { return m_HasMipMap && GetUVScale() == Vector2f{1, 1}; }
    void UploadToDevice() override;

    // Allocates zeroed pixels. Returns false, and changes nothing, for an invalid size or format.
    bool Initialize(int32_t width, int32_t height, TextureFormat format, bool hasMipMap,
                    int32_t imageCount = 1);
    // Initialize for scripts: refuses compressed formats and textures that are not readable.
    bool Resize(int32_t width, int32_t height, TextureFormat format, bool hasMipMap);

    TextureFormat GetFormat() const { return m_TextureFormat; }
    int32_t GetMipLevelCount() const;

    // Whether scripts may read and write the pixels.
    bool IsReadable() const { return m_IsReadable; }

    // A writable view of a mip level. Empty for compressed formats and for images or levels that do not
    // exist.
    ImageView GetImage(int32_t image = 0, int32_t level = 0);
    // A copy of a mip level, decompressed if necessary.
    Image CopyImage(int32_t image = 0, int32_t level = 0) const;

    // Positions outside the image follow the wrap mode. Changes show after Apply.
    void SetPixel(int32_t image, int32_t x, int32_t y, const ColorRGBAf& color);
    ColorRGBAf GetPixel(int32_t image, int32_t x, int32_t y);
    ColorRGBAf GetPixelBilinear(int32_t image, float u, float v);
    // Rectangles of pixels, bottom row first. Both report an error and return false if the rectangle is out
    // of bounds or there are too few colours.
    bool SetPixels(const RectInt& rect, const std::vector<ColorRGBAf>& colors, int32_t level);
    bool GetPixels(const RectInt& rect, std::vector<ColorRGBAf>& colors, int32_t level);
    // Uploads the pixels, optionally after rebuilding the mip levels.
    void Apply(bool updateMipMaps);
    // Like Apply(true), at the cost of the changed rectangle only. For uncompressed textures whose sides are
    // powers of two and that have been uploaded at their current size.
    void ApplyRect(RectInt changed);

    // Copies a rectangle of the active render target, clipped to both images. ARGB32 and RGB24 only.
    void ReadPixels(int32_t image, const Rectf& source, int32_t x, int32_t y, bool updateMipMaps);

    // Decodes a PNG or JPEG file. On failure it reports an error, becomes a placeholder image and returns
    // false.
    bool LoadImage(const void* data, size_t size);
    std::vector<uint8_t> EncodeToPNG() const;

 protected:
    void RebuildMipMaps();

 private:
    bool HasSoundData() const;
    void BecomePlaceholder();
    size_t GetOffset(int32_t image, int32_t level) const;
    int32_t GetLevelWidth(int32_t level) const;
    int32_t GetLevelHeight(int32_t level) const;
    // Applies the wrap mode to a pixel position.
    void WrapPosition(int32_t& x, int32_t& y) const;
    bool IsInside(const RectInt& rect, int32_t level) const;

    int32_t m_Width = 0;
    int32_t m_Height = 0;
    TextureFormat m_TextureFormat = kTextureFormatARGB32;
    int32_t m_ImageCount = 1;
    bool m_HasMipMap = false;
    bool m_IsReadable = true;
    // All levels of the first image, the largest first, then those of the next one.
    std::vector<uint8_t> m_ImageData;

    int32_t m_GLWidth = 0;
    int32_t m_GLHeight = 0;
};
