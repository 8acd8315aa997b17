#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "Runtime/GUI/TextGenerator.h"
#include "Runtime/Math/Rect.h"

// How a text of the immediate-mode GUI lies: y runs downwards, in glyph units of the font. The origin is at
// the text's top, and left, in the middle or right of it, as the anchor says.
struct TextLayout {
    // Longer texts have no triangles: their indices would not reach all vertices.
    static constexpr size_t kMaxDrawnUnits = 65535 / TextGenerator::kVerticesPerUnit;

    // `wrapWidth` 0 is endless. `tabSize` is the distance between tab stops.
    TextLayout(std::u16string_view text, const Font& font, TextAnchor anchor, float wrapWidth, float tabSize);

    // The unit whose cursor is the nearest to a point.
    int32_t FindCursor(const Vector2f& point) const;

    // Four vertices for each unit of the text.
    std::vector<Vector3f> positions;
    std::vector<Vector2f> uvs;
    std::vector<uint16_t> triangles;
    // Where the pen is before each unit, and at the end.
    std::vector<Vector2f> cursors;
    Rectf bounds;
    float lineHeight;
};
