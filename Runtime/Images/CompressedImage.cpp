#include "Runtime/Images/CompressedImage.h"

#include <algorithm>
#include <cstring>

Image DecompressImage(TextureFormat format, int32_t width, int32_t height, const uint8_t* data, size_t size) {
    const size_t expected = GetImageDataSize(width, height, format);
    if (expected == 0 || size < expected || !IsCompressedTextureFormat(format)) return {};
    Image image(width, height, kTextureFormatRGBA32);
    if (format <= kTextureFormatDXT5)
        DecodeDXT(format, data, image);
    else
        DecodePVRTC(format, data, image);
    if (!HasAlphaChannel(format)) {
        for (size_t i = 3; i < static_cast<size_t>(width) * height * 4; i += 4) image.GetPixels()[i] = 255;
    }
    return image;
}

namespace {

// One channel in each byte: red lowest, alpha highest.
constexpr uint32_t PackRGBA(uint32_t r, uint32_t g, uint32_t b, uint32_t a) {
    return r | g << 8 | b << 16 | a << 24;
}

// Two 16-bit colours, then 2 bits for each of 16 pixels. In blocks without separate alpha, descending colours
// select two interpolated colours, ascending ones select one and transparent black.
void DecodeDXTColors(const uint8_t* block, bool alwaysTwoSteps, uint32_t (&pixels)[16]) {
    uint16_t ends[2];
    uint32_t indices;
    std::memcpy(ends, block, 4);
    std::memcpy(&indices, block + 4, 4);
    uint32_t channels[2][3];
    for (int i = 0; i < 2; ++i) {
        const uint32_t red = ends[i] >> 11, green = ends[i] >> 5 & 63, blue = ends[i] & 31;
        channels[i][0] = red << 3 | red >> 2;
        channels[i][1] = green << 2 | green >> 4;
        channels[i][2] = blue << 3 | blue >> 2;
    }
    const auto mix = [&](uint32_t first, uint32_t second) {
        const uint32_t sum = first + second;
        return PackRGBA((channels[0][0] * first + channels[1][0] * second) / sum,
                        (channels[0][1] * first + channels[1][1] * second) / sum,
                        (channels[0][2] * first + channels[1][2] * second) / sum, 255);
    };
    const bool hasTwoSteps = alwaysTwoSteps || ends[0] > ends[1];
    const uint32_t palette[4] = {mix(1, 0), mix(0, 1), hasTwoSteps ? mix(2, 1) : mix(1, 1),
                                 hasTwoSteps ? mix(1, 2) : 0};
    for (uint32_t& pixel : pixels) {
        pixel = palette[indices & 3];
        indices >>= 2;
    }
}

void SetAlpha(uint32_t& pixel, uint32_t alpha) {
    pixel = (pixel & 0xFFFFFF) | alpha << 24;
}

// 4 bits for each pixel.
void DecodeDXT3Alpha(uint64_t bits, uint32_t (&pixels)[16]) {
    for (uint32_t& pixel : pixels) {
        SetAlpha(pixel, (bits & 15) * 17);
        bits >>= 4;
    }
}

// Two values, then 3 bits for each pixel that choose one of them or a step between them.
void DecodeDXT5Alpha(uint64_t bits, uint32_t (&pixels)[16]) {
    const uint32_t first = bits & 255, second = bits >> 8 & 255;
    uint32_t palette[8] = {first, second};
    const uint32_t steps = first > second ? 7 : 5;
    for (uint32_t i = 1; i < steps; ++i) palette[i + 1] = (first * (steps - i) + second * i) / steps;
    if (steps == 5) {
        palette[6] = 0;
        palette[7] = 255;
    }
    bits >>= 16;
    for (uint32_t& pixel : pixels) {
        SetAlpha(pixel, palette[bits & 7]);
        bits >>= 3;
    }
}

}  // namespace

void DecodeDXT(TextureFormat format, const uint8_t* data, const ImageView& image) {
    for (int32_t blockY = 0; blockY < image.height; blockY += 4) {
        for (int32_t blockX = 0; blockX < image.width; blockX += 4) {
            uint32_t pixels[16];
            if (format == kTextureFormatDXT1) {
                DecodeDXTColors(data, false, pixels);
                data += 8;
            } else {
                uint64_t alpha;
                std::memcpy(&alpha, data, 8);
                DecodeDXTColors(data + 8, true, pixels);
                format == kTextureFormatDXT3 ? DecodeDXT3Alpha(alpha, pixels)
                                             : DecodeDXT5Alpha(alpha, pixels);
                data += 16;
            }
            const int32_t width = std::min(image.width - blockX, 4);
            for (int32_t y = 0; y < std::min(image.height - blockY, 4); ++y)
                std::memcpy(image.GetRow(blockY + y) + blockX * 4, pixels + y * 4, width * 4);
        }
    }
}
