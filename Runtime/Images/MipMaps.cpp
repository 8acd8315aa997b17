#include "Runtime/Images/MipMaps.h"

#include <algorithm>
#include <type_traits>

template <class Component>
static void AveragePixels(const ImageView& larger, const ImageView& smaller, int32_t channels) {
    const int32_t stepX = larger.width > 1 ? channels : 0;
    for (int32_t y = 0; y < smaller.height; ++y) {
        const auto* lower =
            reinterpret_cast<const Component*>(larger.GetRow(std::min(y * 2, larger.height - 1)));
        const auto* upper =
            reinterpret_cast<const Component*>(larger.GetRow(std::min(y * 2 + 1, larger.height - 1)));
        auto* target = reinterpret_cast<Component*>(smaller.GetRow(y));
        for (int32_t x = 0; x < smaller.width; ++x) {
            for (int32_t channel = 0; channel < channels; ++channel) {
                const int32_t i = x * 2 * channels + channel;
                const auto sum = lower[i] + lower[i + stepX] + upper[i] + upper[i + stepX];
                if constexpr (std::is_floating_point_v<Component>)
                    *target++ = sum / 4;
                else
                    *target++ = static_cast<Component>((sum + 2) / 4);
            }
        }
    }
}

void MakeMipLevel(const ImageView& larger, const ImageView& smaller) {
    switch (larger.format) {
        case kTextureFormatRGBAFloat:
            return AveragePixels<float>(larger, smaller, 4);
        case kTextureFormatARGB4444:
        case kTextureFormatRGB565: {
            Image source(larger.width, larger.height, kTextureFormatRGBA32);
            Image target(smaller.width, smaller.height, kTextureFormatRGBA32);
            ConvertImage(larger, source);
            AveragePixels<uint8_t>(source, target, 4);
            return ConvertImage(target, smaller);
        }
        default:
            return AveragePixels<uint8_t>(larger, smaller, GetBytesPerPixel(larger.format));
    }
}
