#pragma once

#include <cstddef>
#include <cstdint>

// How the pixels of an image or texture are stored. Files and scripts know the formats by these numbers.
enum TextureFormat : int32_t {
    kTextureFormatAlpha8 = 1,
    kTextureFormatARGB4444 = 2,  // 16-bit numbers, alpha in the highest bits
    kTextureFormatRGB24 = 3,
    kTextureFormatRGBA32 = 4,
    kTextureFormatARGB32 = 5,     // alpha is the first byte
    kTextureFormatRGBAFloat = 6,  // four floats
    kTextureFormatRGB565 = 7,     // 16-bit numbers, red in the highest bits
    kTextureFormatBGR24 = 8,
    kTextureFormatLuminanceAlpha16 = 9,
    kTextureFormatDXT1 = 10,
    kTextureFormatDXT3 = 11,
    kTextureFormatDXT5 = 12,
    kTextureFormatPVRTC_RGB2 = 30,
    kTextureFormatPVRTC_RGBA2 = 31,
    kTextureFormatPVRTC_RGB4 = 32,
    kTextureFormatPVRTC_RGBA4 = 33,
};

bool IsValidTextureFormat(int32_t format);
bool IsCompressedTextureFormat(TextureFormat format);
bool HasAlphaChannel(TextureFormat format);

// 0 for compressed formats.
int32_t GetBytesPerPixel(TextureFormat format);

// The bytes of one image, compressed or not. 0 for an unknown format or an impossible size.
size_t GetImageDataSize(int32_t width, int32_t height, TextureFormat format);

// Each mip level has half the size of the one before it, down to a single pixel.
int32_t GetMipLevelCount(int32_t width, int32_t height);
// The bytes of the first `levelCount` levels, which lie one after the other, the largest first.
size_t GetMipLevelsDataSize(int32_t width, int32_t height, TextureFormat format, int32_t levelCount);
