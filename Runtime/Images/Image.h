#pragma once

#include <cstdint>
#include <memory>

#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Rect.h"

// Pixels that somebody else owns. Row 0 is the bottom row.
struct ImageView {
    uint8_t* pixels = nullptr;
    TextureFormat format = kTextureFormatRGBA32;
    int32_t width = 0;
    int32_t height = 0;
    int32_t rowBytes = 0;

    uint8_t* GetRow(int32_t y) const { return pixels + static_cast<ptrdiff_t>(y) * rowBytes; }
    // The rectangle must lie inside the image.
    ImageView GetPart(const RectInt& rect) const {
        return {GetRow(rect.y) + rect.x * GetBytesPerPixel(format), format, rect.width, rect.height,
                rowBytes};
    }
};

// An image that owns its pixels. Its rows have no padding.
class Image {
 public:
    Image() = default;
    // All pixels are 0. An impossible size or a compressed format gives an empty image.
    Image(int32_t width, int32_t height, TextureFormat format);

    bool IsEmpty() const { return !m_Pixels; }
    int32_t GetWidth() const { return m_View.width; }
    int32_t GetHeight() const { return m_View.height; }
    TextureFormat GetFormat() const { return m_View.format; }
    uint8_t* GetPixels() const { return m_View.pixels; }
    uint8_t* GetRow(int32_t y) const { return m_View.GetRow(y); }
    operator const ImageView&() const { return m_View; }

    Image ConvertTo(TextureFormat format) const;

 private:
    std::unique_ptr<uint8_t[]> m_Pixels;
    ImageView m_View;
};

// Copies the pixels into a view of the same size and any format that is not compressed. Formats without alpha
// read as opaque, alpha without colour reads as white.
void ConvertImage(const ImageView& source, const ImageView& target);

// Both expect a position within the image.
ColorRGBAf GetImagePixel(const ImageView& image, int32_t x, int32_t y);
void SetImagePixel(const ImageView& image, int32_t x, int32_t y, const ColorRGBAf& color);
// What lies beyond the border: the image again, or the colours along the border.
enum ImageBorder { kBorderRepeats, kBorderClamps };
// Coordinates run from 0 to 1 over the image.
ColorRGBAf GetImagePixelBilinear(const ImageView& image, float u, float v, ImageBorder border);
