#include "Runtime/GUI/GUIContent.h"

#include <algorithm>
#include <cmath>

#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/Graphics/Texture.h"

Vector2f GetImageSize(const Texture* image) {
    if (!image) return {};
    return {static_cast<float>(image->GetDataWidth()), static_cast<float>(image->GetDataHeight())};
}

Vector2f GetTextSize(const TextMeshCacheEntry* text) {
    return text ? Vector2f{text->GetBounds().width, text->GetBounds().height} : Vector2f{};
}

Vector2f FitImage(const Texture* image, const Vector2f& room) {
    const Vector2f size = GetImageSize(image);
    if (size.x <= 0 || size.y <= 0) return {};
    const float scale = std::clamp(std::min(room.x / size.x, room.y / size.y), 0.0f, 1.0f);
    return {std::round(scale * size.x), std::round(scale * size.y)};
}

Vector2f CombineSizes(ImagePosition position, const Vector2f& text, const Vector2f& image) {
    switch (position) {
        case kImageLeft:
            return {image.x + text.x, std::max(image.y, text.y)};
        case kImageAbove:
            return {std::max(image.x, text.x), image.y + text.y};
        case kImageOnly:
            return image;
        case kTextOnly:
            return text;
    }
    return {};
}
