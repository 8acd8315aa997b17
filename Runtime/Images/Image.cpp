#include "Runtime/Images/Image.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "Runtime/Images/PixelFormat.h"

namespace {

// Widens a channel to 8 bits, or narrows it from 8 bits, in 16.16 fixed point. A missing channel reads as
// full.
struct ChannelScale {
    uint32_t factor;
    uint32_t bias;

    static ChannelScale ToByte(const PixelFormat::Channel& channel) {
        if (channel.size == 0) return {0, 255u << 16};
        const uint32_t full = (1u << channel.size) - 1;
        return {((255u << 16) + full / 2) / full, 0x8000};
    }
    static ChannelScale FromByte(const PixelFormat::Channel& channel) {
        return {(((1u << channel.size) - 1) << 16) / 255, 0x8000};
    }
    uint32_t Apply(uint32_t value) const { return (value * factor + bias) >> 16; }
};

struct PixelReader {
    explicit PixelReader(TextureFormat textureFormat)
        : format(GetPixelFormat(textureFormat)),
          red(ChannelScale::ToByte(format.red)),
          green(ChannelScale::ToByte(format.green)),
          blue(ChannelScale::ToByte(format.blue)),
          alpha(ChannelScale::ToByte(format.alpha)) {}

    ColorRGBA32 Read(uint32_t pixel) const {
        const auto channel = [pixel](const PixelFormat::Channel& place, const ChannelScale& scale) {
            return static_cast<uint8_t>(scale.Apply((pixel & place.mask) >> place.shift));
        };
        return {channel(format.red, red), channel(format.green, green), channel(format.blue, blue),
                channel(format.alpha, alpha)};
    }

    const PixelFormat& format;
    ChannelScale red, green, blue, alpha;
};

struct PixelWriter {
    explicit PixelWriter(TextureFormat textureFormat)
        : format(GetPixelFormat(textureFormat)),
          red(ChannelScale::FromByte(format.red)),
          green(ChannelScale::FromByte(format.green)),
          blue(ChannelScale::FromByte(format.blue)),
          alpha(ChannelScale::FromByte(format.alpha)),
          isLuminance(format.red.mask != 0 && format.red.mask == format.green.mask) {}

    uint32_t Write(ColorRGBA32 color) const {
        const uint32_t a = alpha.Apply(color.a) << format.alpha.shift;
        if (isLuminance) return ((color.r * 77 + color.g * 151 + color.b * 28) >> 8) | a;
        return red.Apply(color.r) << format.red.shift | green.Apply(color.g) << format.green.shift |
               blue.Apply(color.b) << format.blue.shift | a;
    }

    const PixelFormat& format;
    ChannelScale red, green, blue, alpha;
    bool isLuminance;
};

template <int kBytes>
uint32_t LoadPixel(const uint8_t* bytes) {
    uint32_t pixel = 0;
    std::memcpy(&pixel, bytes, kBytes);
    return pixel;
}

template <int kBytes>
void ReadRow(const PixelReader& reader, const uint8_t* source, ColorRGBA32* target, int32_t width) {
    for (int32_t x = 0; x < width; ++x) target[x] = reader.Read(LoadPixel<kBytes>(source + x * kBytes));
}

template <int kBytes>
void WriteRow(const PixelWriter& writer, const ColorRGBA32* source, uint8_t* target, int32_t width) {
    for (int32_t x = 0; x < width; ++x) {
        const uint32_t pixel = writer.Write(source[x]);
        std::memcpy(target + x * kBytes, &pixel, kBytes);
    }
}

void ReadRow(TextureFormat format, const uint8_t* source, ColorRGBA32* target, int32_t width) {
    if (format == kTextureFormatRGBAFloat) {
        for (int32_t x = 0; x < width; ++x) {
            ColorRGBAf color;
            std::memcpy(&color, source + x * sizeof color, sizeof color);
            target[x] = ColorRGBA32::FromColorRGBAf(color);
        }
        return;
    }
    const PixelReader reader(format);
    switch (GetBytesPerPixel(format)) {
        case 1:
            return ReadRow<1>(reader, source, target, width);
        case 2:
            return ReadRow<2>(reader, source, target, width);
        case 3:
            return ReadRow<3>(reader, source, target, width);
        default:
            return ReadRow<4>(reader, source, target, width);
    }
}

void WriteRow(TextureFormat format, const ColorRGBA32* source, uint8_t* target, int32_t width) {
    if (format == kTextureFormatRGBAFloat) {
        for (int32_t x = 0; x < width; ++x) {
            const ColorRGBAf color = ColorRGBAf::FromColorRGBA32(source[x]);
            std::memcpy(target + x * sizeof color, &color, sizeof color);
        }
        return;
    }
    const PixelWriter writer(format);
    switch (GetBytesPerPixel(format)) {
        case 1:
            return WriteRow<1>(writer, source, target, width);
        case 2:
            return WriteRow<2>(writer, source, target, width);
        case 3:
            return WriteRow<3>(writer, source, target, width);
        default:
            return WriteRow<4>(writer, source, target, width);
    }
}

// RGBA32 and ARGB32, the formats that the device and scripts prefer, differ only by a rotation of the bytes.
void RotateRow(const uint8_t* source, uint8_t* target, int32_t width, int bits) {
    for (int32_t x = 0; x < width; ++x) {
        const uint32_t pixel = std::rotl(LoadPixel<4>(source + x * 4), bits);
        std::memcpy(target + x * 4, &pixel, 4);
    }
}

}  // namespace

Image::Image(int32_t width, int32_t height, TextureFormat format) {
    const size_t size = GetImageDataSize(width, height, format);
    if (size == 0 || IsCompressedTextureFormat(format)) return;
    m_Pixels = std::make_unique<uint8_t[]>(size);
    m_View = {m_Pixels.get(), format, width, height, width * GetBytesPerPixel(format)};
}

Image Image::ConvertTo(TextureFormat format) const {
    Image converted(GetWidth(), GetHeight(), format);
    if (!converted.IsEmpty()) ConvertImage(*this, converted);
    return converted;
}

void ConvertImage(const ImageView& source, const ImageView& target) {
    const size_t rowSize = static_cast<size_t>(source.width) * GetBytesPerPixel(source.format);
    std::unique_ptr<ColorRGBA32[]> colors;
    for (int32_t y = 0; y < source.height; ++y) {
        if (source.format == target.format) {
            std::memcpy(target.GetRow(y), source.GetRow(y), rowSize);
        } else if (source.format == kTextureFormatRGBA32 && target.format == kTextureFormatARGB32) {
            RotateRow(source.GetRow(y), target.GetRow(y), source.width, 8);
        } else if (source.format == kTextureFormatARGB32 && target.format == kTextureFormatRGBA32) {
            RotateRow(source.GetRow(y), target.GetRow(y), source.width, 24);
        } else {
            if (!colors) colors = std::make_unique<ColorRGBA32[]>(source.width);
            ReadRow(source.format, source.GetRow(y), colors.get(), source.width);
            WriteRow(target.format, colors.get(), target.GetRow(y), source.width);
        }
    }
}

ColorRGBAf GetImagePixel(const ImageView& image, int32_t x, int32_t y) {
    const uint8_t* pixel = image.GetRow(y) + x * GetBytesPerPixel(image.format);
    if (image.format == kTextureFormatRGBAFloat) {
        ColorRGBAf color;
        std::memcpy(&color, pixel, sizeof color);
        return color;
    }
    ColorRGBA32 color;
    ReadRow(image.format, pixel, &color, 1);
    return ColorRGBAf::FromColorRGBA32(color);
}

void SetImagePixel(const ImageView& image, int32_t x, int32_t y, const ColorRGBAf& color) {
    uint8_t* pixel = image.GetRow(y) + x * GetBytesPerPixel(image.format);
    if (image.format == kTextureFormatRGBAFloat) {
        std::memcpy(pixel, &color, sizeof color);
        return;
    }
    const ColorRGBA32 bytes = ColorRGBA32::FromColorRGBAf(color);
    WriteRow(image.format, &bytes, pixel, 1);
}

ColorRGBAf GetImagePixelBilinear(const ImageView& image, float u, float v, ImageBorder border) {
    // Sampling at the centre of a pixel returns that pixel's colour alone.
    const auto getPosition = [border](float f, int32_t size) {
        if (!std::isfinite(f)) f = 0;
        return (border == kBorderRepeats ? f - std::floor(f) : std::clamp(f, 0.0f, 1.0f)) * size - 0.5f;
    };
    const auto wrap = [border](int32_t i, int32_t size) {
        return border == kBorderRepeats ? (i % size + size) % size : std::clamp(i, 0, size - 1);
    };
    const float x = getPosition(u, image.width);
    const float y = getPosition(v, image.height);
    const int32_t left = static_cast<int32_t>(std::floor(x));
    const int32_t bottom = static_cast<int32_t>(std::floor(y));
    const auto mixRow = [&](int32_t row) {
        row = wrap(row, image.height);
        return ColorRGBAf::Lerp(GetImagePixel(image, wrap(left, image.width), row),
                                GetImagePixel(image, wrap(left + 1, image.width), row), x - left);
    };
    return ColorRGBAf::Lerp(mixRow(bottom), mixRow(bottom + 1), y - bottom);
}
