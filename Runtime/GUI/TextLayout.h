#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "Runtime/GUI/TextGenerator.h"
#include "Runtime/Math/Rect.h"

// The layout of immediate-mode GUI text, in pixels with y downwards. The origin is at the text's top, on
// its left, centre or right according to the anchor.
struct TextLayout {
    // What follows has no triangles: their indices would not reach its vertices.
    static constexpr size_t kMaxDrawnUnits = 65535 / TextGenerator::kVerticesPerUnit;

    // A `wrapWidth` of 0 disables wrapping. `tabSize` is the distance between tab stops.
    TextLayout(std::u16string_view text, const Font& font, TextAnchor anchor, float wrapWidth, float tabSize);

    // Returns the index of the cursor position nearest to a point.
    int32_t FindCursor(const Vector2f& point) const;

    // Four vertices for each unit of the text.
    std::vector<Vector3f> positions;
    std::vector<Vector2f> uvs;
    std::vector<uint16_t> triangles;
    // Where the pen is before each unit, and at the end.
    std::vector<Vector2f> cursors;
    Rectf bounds;
    float lineHeight;
    // Any wrap width from here on gives this layout too. Infinite if a line was wrapped.
    float leastWrapWidth = 0;
};
