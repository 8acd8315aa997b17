#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

class Font;

// Which point of a text lies at its position. Each row of values runs left, centre, right.
enum TextAnchor : int16_t {
    kUpperLeft,
    kUpperCenter,
    kUpperRight,
    kMiddleLeft,
    kMiddleCenter,
    kMiddleRight,
    kLowerLeft,
    kLowerCenter,
    kLowerRight,
};

// Where the anchor lies, as fractions of the width and height from the top left. Values that are no anchor
// count as the upper left.
inline Vector2f GetAnchorFractions(TextAnchor anchor) {
    if (anchor < kUpperLeft || anchor > kLowerRight) return {};
    return {0.5f * static_cast<float>(anchor % 3), 0.5f * static_cast<float>(anchor / 3)};
}

// How the lines of a text are aligned with each other.
enum TextAlignment : int16_t { kAlignLeft, kAlignCenter, kAlignRight };

// The scale of a pixel font in text that is measured in world or viewport units.
constexpr float kPixelFontScale = 0.1f;

// Converts the added line spacing of old data to a factor on the font's line spacing.
float GetLineSpacingFactor(const Font* font, float addedSpacing);

struct TextVertex {
    Vector3f position;
    Vector2f uv;
};

// Lays out the text of a TextMesh or GUIText: y runs upwards, and lines are not wrapped. Made anew for each
// use.
class TextGenerator {
 public:
    static constexpr uint32_t kVerticesPerUnit = 4;
    static constexpr uint32_t kIndicesPerUnit = 6;

    // Invalid UTF-8 yields an empty text.
    TextGenerator(const Font& font, const std::string& text);

    float offsetZ = 0;
    TextAlignment alignment = kAlignLeft;
    TextAnchor anchor = kUpperLeft;
    // A factor on the font's glyph units.
    float scale = 1;
    // A factor on the font's line spacing.
    float lineSpacing = 1;
    // From one tab stop to the next, in the font's tab units.
    float tabSize = 4;
    // Every character begins on a whole pixel. Grid fonts are never moved.
    bool isPixelCorrect = false;

    // The number of UTF-16 units. The caller provides kVerticesPerUnit and kIndicesPerUnit for each.
    uint32_t GetUnitCount() const { return static_cast<uint32_t>(m_Text.size()); }
    void Truncate(uint32_t unitCount) { m_Text.resize(std::min(unitCount, GetUnitCount())); }
    // The bounds of the block of lines, regardless of the glyphs' shapes.
    AABB GetBounds() const;

    struct Counts {
        uint32_t vertices = 0;
        uint32_t indices = 0;
    };
    Counts Generate(TextVertex* vertices, uint16_t* indices) const;

 private:
    struct Line {
        float width;
        size_t next;  // where the line after it begins
    };
    struct Block {
        float left, top, width, height;
    };

    float GetWidth(char16_t unit) const;
    float GetLineHeight() const;
    float GetNextTabStop(float x) const;
    Line MeasureLine(size_t start) const;
    Block MeasureBlock() const;
    // From the block's left edge to that of the line.
    float GetIndent(size_t lineStart, const Block& block) const;

    const Font& m_Font;
    std::u16string m_Text;
};
