#include "Runtime/Images/PixelFormat.h"

#include <array>
#include <bit>

static PixelFormat::Channel MakeChannel(uint32_t mask) {
    if (mask == 0) return {};
    return {mask, static_cast<uint32_t>(std::countr_zero(mask)), static_cast<uint32_t>(std::popcount(mask))};
}

void PixelFormatInitMasks(PixelFormat& format, int32_t bitsPerPixel, uint32_t redMask, uint32_t greenMask,
                          uint32_t blueMask, uint32_t alphaMask) {
    format = {bitsPerPixel, MakeChannel(redMask), MakeChannel(greenMask), MakeChannel(blueMask),
              MakeChannel(alphaMask)};
}

const PixelFormat& GetPixelFormat(TextureFormat format) {
    static const auto formats = [] {
        std::array<PixelFormat, kTextureFormatLuminanceAlpha16 + 1> all;
        PixelFormatInitMasks(all[kTextureFormatAlpha8], 8, 0, 0, 0, 0xFF);
        PixelFormatInitMasks(all[kTextureFormatARGB4444], 16, 0xF00, 0xF0, 0xF, 0xF000);
        PixelFormatInitMasks(all[kTextureFormatRGB24], 24, 0xFF, 0xFF00, 0xFF0000, 0);
        PixelFormatInitMasks(all[kTextureFormatRGBA32], 32, 0xFF, 0xFF00, 0xFF0000, 0xFF000000);
        PixelFormatInitMasks(all[kTextureFormatARGB32], 32, 0xFF00, 0xFF0000, 0xFF000000, 0xFF);
        PixelFormatInitMasks(all[kTextureFormatRGB565], 16, 0xF800, 0x7E0, 0x1F, 0);
        PixelFormatInitMasks(all[kTextureFormatBGR24], 24, 0xFF0000, 0xFF00, 0xFF, 0);
        PixelFormatInitMasks(all[kTextureFormatLuminanceAlpha16], 16, 0xFF, 0xFF, 0xFF, 0xFF00);
        return all;
    }();
    return formats[format];
}
