#pragma once

#include <string>
#include <vector>

#include "Runtime/Graphics/Texture.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Rect.h"

// A texture with pixels of its own, in any TextureFormat, each image with its smaller mip levels. Plain ones
// have one image; the classes derived from it have more.
class Texture2D : public Texture {
    ENGINE_CLASS(Texture2D, Texture, 28)
    ENGINE_FIELDS

    using Texture::Texture;

    void OnDataReady(DataReadyMode mode) override;

    int32_t GetDimension() const override;
    int32_t GetDataWidth() const override { return m_Width; }
    int32_t GetDataHeight() const override { return m_Height; }
    int32_t GetGLWidth() const override { return m_GLWidth; }
    int32_t GetGLHeight() const override { return m_GLHeight; }
    bool HasMipMap() const override { return m_HasMipMap; }
    bool HasMipMapOnDevice() const override { return m_HasMipMap && GetUVScale() == Vector2f{1, 1}; }
    void UploadToDevice() override;

    // New pixels, all 0. False, with the texture as it was, for a size or format that cannot be.
    bool Initialize(int32_t width, int32_t height, TextureFormat format, bool hasMipMap,
                    int32_t imageCount = 1);
    // The same for scripts, which cannot write compressed pixels, nor any that the texture does not keep for
    // them.
    bool Resize(int32_t width, int32_t height, TextureFormat format, bool hasMipMap);

    TextureFormat GetFormat() const { return m_TextureFormat; }
    int32_t GetMipLevelCount() const;
    int32_t GetImageCount() const { return m_ImageCount; }
    // Whether scripts may touch the pixels.
    bool IsReadable() const { return m_IsReadable; }
    void SetReadable(bool isReadable) { m_IsReadable = isReadable; }

    // The pixels of a level, for writing too. Empty for compressed formats and what the texture does not
    // have.
    ImageView GetImage(int32_t image = 0, int32_t level = 0);
    // A copy that can be read whatever the format.
    Image CopyImage(int32_t image = 0, int32_t level = 0) const;

    // Positions outside the image repeat or stop at the edge, as the texture does when it is drawn. Changes
    // are seen after Apply.
    void SetPixel(int32_t image, int32_t x, int32_t y, const ColorRGBAf& color);
    ColorRGBAf GetPixel(int32_t image, int32_t x, int32_t y);
    ColorRGBAf GetPixelBilinear(int32_t image, float u, float v);
    // Whole rectangles, bottom row first. False, with a report, when one lies outside or there are too few
    // colours.
    bool SetPixels(const RectInt& rect, const std::vector<ColorRGBAf>& colors, int32_t level);
    bool GetPixels(const RectInt& rect, std::vector<ColorRGBAf>& colors, int32_t level);
    // Brings the pixels to the device, with new smaller levels if wanted.
    void Apply(bool updateMipMaps);
    // Like Apply(true), at the cost of the changed rectangle only. For uncompressed textures whose sides are
    // powers of two and that have been uploaded at their current size.
    void ApplyRect(RectInt changed);

    // Copies a rectangle of what is being drawn into, as far as both have it. ARGB32 and RGB24 only.
    void ReadPixels(int32_t image, const Rectf& source, int32_t x, int32_t y, bool updateMipMaps);

    // Becomes the picture of a PNG or JPEG file; of one that cannot be read, a placeholder and a report.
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
    // The place of a pixel that may lie outside.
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
