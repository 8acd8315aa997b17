#pragma once

#include <cstdint>
#include <string_view>

#include "Runtime/Math/Vector2.h"

class TextMeshCacheEntry;
class Texture;

// How a control arranges its image and text.
enum ImagePosition : int32_t { kImageLeft, kImageAbove, kImageOnly, kTextOnly };

// What a control shows. The image may be null.
struct GUIContent {
    std::u16string_view text;
    Texture* image;
};

// Zero for null.
Vector2f GetImageSize(const Texture* image);
Vector2f GetTextSize(const TextMeshCacheEntry* text);
// The image's size, scaled down if necessary to fit `room`.
Vector2f FitImage(const Texture* image, const Vector2f& room);
Vector2f CombineSizes(ImagePosition position, const Vector2f& text, const Vector2f& image);
