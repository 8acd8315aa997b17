#pragma once

#include <cstdint>

#include "Runtime/Images/TextureFormat.h"

// The position of each channel in a pixel that is read as a little-endian integer.
struct PixelFormat {
    struct Channel {
        uint32_t mask = 0;
        uint32_t shift = 0;
        uint32_t size = 0;  // in bits; 0 for a channel that the format lacks
    };
    int32_t bitsPerPixel = 0;
    Channel red, green, blue, alpha;
};

// Derives the format from each channel's bit mask.
void PixelFormatInitMasks(PixelFormat& format, int32_t bitsPerPixel, uint32_t redMask, uint32_t greenMask,
                          uint32_t blueMask, uint32_t alphaMask);

// For the formats of up to 4 bytes a pixel. Luminance is red, green and blue at once.
const PixelFormat& GetPixelFormat(TextureFormat format);
