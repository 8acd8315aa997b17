#pragma once

#include <cstdint>
#include <string_view>

#include "Runtime/Math/Vector2.h"

class TextMeshCacheEntry;
class Texture;

// How a control puts an image and a text together.
enum ImagePosition : int32_t { kImageLeft, kImageAbove, kImageOnly, kTextOnly };

// What a control shows. The image may be null.
struct GUIContent {
    std::u16string_view text;
    Texture* image;
};

// Of nothing, zero.
Vector2f GetImageSize(const Texture* image);
Vector2f GetTextSize(const TextMeshCacheEntry* text);
// The image's size after it was made smaller, if need be, to fit into the room.
Vector2f FitImage(const Texture* image, const Vector2f& room);
Vector2f CombineSizes(ImagePosition position, const Vector2f& text, const Vector2f& image);
