#include "Runtime/Images/TextureFormat.h"

#include <algorithm>
#include <bit>

// No image is larger, so that sizes in bytes never overflow and damaged files ask for no absurd amounts of
// memory.
constexpr int32_t kMaxImageSize = 8192;

bool IsValidTextureFormat(int32_t format) {
    return (format >= kTextureFormatAlpha8 && format <= kTextureFormatDXT5) ||
           (format >= kTextureFormatPVRTC_RGB2 && format <= kTextureFormatPVRTC_RGBA4);
}

bool IsCompressedTextureFormat(TextureFormat format) {
    return format >= kTextureFormatDXT1;
}

bool HasAlphaChannel(TextureFormat format) {
    switch (format) {
        case kTextureFormatRGB24:
        case kTextureFormatRGB565:
        case kTextureFormatBGR24:
        case kTextureFormatDXT1:
        case kTextureFormatPVRTC_RGB2:
        case kTextureFormatPVRTC_RGB4:
            return false;
        default:
            return true;
    }
}

int32_t GetBytesPerPixel(TextureFormat format) {
    switch (format) {
        case kTextureFormatAlpha8:
            return 1;
        case kTextureFormatARGB4444:
        case kTextureFormatRGB565:
        case kTextureFormatLuminanceAlpha16:
            return 2;
        case kTextureFormatRGB24:
        case kTextureFormatBGR24:
            return 3;
        case kTextureFormatRGBA32:
        case kTextureFormatARGB32:
            return 4;
        case kTextureFormatRGBAFloat:
            return 16;
        default:
            return 0;
    }
}

static size_t CountBlocks(int32_t pixels, int32_t blockSize) {
    return (pixels + blockSize - 1) / blockSize;
}

// PVRTC wraps at the edges and mixes the colours of neighbouring blocks, so it needs a power of two of them,
// and at least two.
static size_t CountWrappingBlocks(int32_t pixels, int32_t blockSize) {
    return std::bit_ceil(std::max<size_t>(CountBlocks(pixels, blockSize), 2));
}

size_t GetImageDataSize(int32_t width, int32_t height, TextureFormat format) {
    if (width < 1 || height < 1 || width > kMaxImageSize || height > kMaxImageSize) return 0;
    switch (format) {
        case kTextureFormatDXT1:
            return CountBlocks(width, 4) * CountBlocks(height, 4) * 8;
        case kTextureFormatDXT3:
        case kTextureFormatDXT5:
            return CountBlocks(width, 4) * CountBlocks(height, 4) * 16;
        case kTextureFormatPVRTC_RGB2:
        case kTextureFormatPVRTC_RGBA2:
            return CountWrappingBlocks(width, 8) * CountWrappingBlocks(height, 4) * 8;
        case kTextureFormatPVRTC_RGB4:
        case kTextureFormatPVRTC_RGBA4:
            return CountWrappingBlocks(width, 4) * CountWrappingBlocks(height, 4) * 8;
        default:
            return static_cast<size_t>(width) * height * GetBytesPerPixel(format);
    }
}

int32_t GetMipLevelCount(int32_t width, int32_t height) {
    int32_t levels = 1;
    for (int32_t size = std::max(width, height); size > 1; size >>= 1) ++levels;
    return levels;
}

size_t GetMipLevelsDataSize(int32_t width, int32_t height, TextureFormat format, int32_t levelCount) {
    if (GetImageDataSize(width, height, format) == 0) return 0;
    size_t size = 0;
    for (int32_t level = 0; level < levelCount; ++level)
        size += GetImageDataSize(std::max(width >> level, 1), std::max(height >> level, 1), format);
    return size;
}
