#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

class Font;

// Where a text stands relative to its place: the place is at the text's upper left, and so on. Across these
// rows run left, centre and right.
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

// How the lines of a text stand to each other.
enum TextAlignment : int16_t { kAlignLeft, kAlignCenter, kAlignRight };

// Texts that are measured in the scene's or the screen's units show a font of pixels at this size.
constexpr float kPixelFontScale = 0.1f;

// Old data have the space that is added between lines in place of a factor on the font's line spacing.
float GetLineSpacingFactor(const Font* font, float addedSpacing);

struct TextVertex {
    Vector3f position;
    Vector2f uv;
};

// Lays out a text that stands in the scene or on the screen: y runs upwards, and lines end only where the
// text says so. Made anew for each use.
class TextGenerator {
 public:
    static constexpr uint32_t kVerticesPerUnit = 4;
    static constexpr uint32_t kIndicesPerUnit = 6;

    // A text that is no legal UTF-8 is empty.
    TextGenerator(const Font& font, const std::string& text);

    float offsetZ = 0;
    TextAlignment alignment = kAlignLeft;
    TextAnchor anchor = kUpperLeft;
    // Of the font's glyph units.
    float scale = 1;
    // As a factor on the font's.
    float lineSpacing = 1;
    // From one tab stop to the next, in the font's tab units.
    float tabSize = 4;
    // Every character begins on a whole pixel. Grid fonts are never moved.
    bool isPixelCorrect = false;

    // What the caller has to make room for: kVerticesPerUnit and kIndicesPerUnit each.
    uint32_t GetUnitCount() const { return static_cast<uint32_t>(m_Text.size()); }
    void Truncate(uint32_t unitCount) { m_Text.resize(std::min(unitCount, GetUnitCount())); }
    // Of the block of lines, whatever the characters look like.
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
    float GetLineStart(size_t start, const Block& block) const;

    const Font& m_Font;
    std::u16string m_Text;
};
