#include "Runtime/GUI/TextGenerator.h"

#include <algorithm>
#include <cmath>

#include "Runtime/GUI/Font.h"
#include "Runtime/Utilities/UTF.h"

float GetLineSpacingFactor(const Font* font, float addedSpacing) {
    const float lineSpacing = font ? font->GetLineSpacing() : 0;
    return lineSpacing != 0 ? (lineSpacing + addedSpacing) / lineSpacing : 1;
}

TextGenerator::TextGenerator(const Font& font, const std::string& text)
    : m_Font(font), m_Text(UTF8ToUTF16(text)) {}

float TextGenerator::GetWidth(char16_t unit) const {
    return m_Font.GetCharacterWidth(unit) * scale;
}

float TextGenerator::GetLineHeight() const {
    return lineSpacing * m_Font.GetLineSpacing() * scale;
}

float TextGenerator::GetNextTabStop(float x) const {
    const float tabWidth = tabSize * m_Font.GetTabUnitWidth() * scale;
    // Rounding may leave a word that ends at a stop just before it.
    constexpr float kTolerance = 0.001f;
    return tabWidth > 0 ? (std::floor(x / tabWidth + kTolerance) + 1) * tabWidth : x;
}

// White space at the end of a line has no width.
TextGenerator::Line TextGenerator::MeasureLine(size_t start) const {
    float pen = 0;
    float width = 0;
    size_t i = start;
    for (; i < m_Text.size() && m_Text[i] != u'\n'; ++i) {
        if (m_Text[i] == u'\t') {
            pen = GetNextTabStop(pen);
        } else {
            pen += GetWidth(m_Text[i]);
            if (m_Text[i] != u' ') width = pen;
        }
    }
    return {width, i + 1};
}

TextGenerator::Block TextGenerator::MeasureBlock() const {
    float width = 0;
    int32_t lineCount = 0;
    for (size_t i = 0; i < m_Text.size(); ++lineCount) {
        const Line line = MeasureLine(i);
        width = std::max(width, line.width);
        i = line.next;
    }
    const float height = GetLineHeight() * static_cast<float>(lineCount);
    const Vector2f fractions = GetAnchorFractions(anchor);
    return {-fractions.x * width, fractions.y * height, width, height};
}

AABB TextGenerator::GetBounds() const {
    const Block block = MeasureBlock();
    return {{block.left + block.width / 2, block.top - block.height / 2, offsetZ},
            {block.width / 2, block.height / 2, 0}};
}

float TextGenerator::GetIndent(size_t lineStart, const Block& block) const {
    if (alignment != kAlignCenter && alignment != kAlignRight) return 0;
    const float space = block.width - MeasureLine(lineStart).width;
    return alignment == kAlignCenter ? space / 2 : space;
}

TextGenerator::Counts TextGenerator::Generate(TextVertex* vertices, uint16_t* indices) const {
    const Block block = MeasureBlock();
    const bool snaps = isPixelCorrect && !m_Font.IsGridFont();
    const auto snap = [&](float edge) { return snaps ? std::round(edge) : edge; };
    // Each part is rounded by itself, because rounding goes away from zero: between two pixels, glyphs would
    // be stretched, and lines would move against each other, depending on the anchor.
    const float blockLeft = snap(block.left), blockTop = snap(block.top);
    const auto getLineLeft = [&](size_t start) { return blockLeft + snap(GetIndent(start, block)); };
    Counts counts;
    float lineLeft = getLineLeft(0);
    float x = lineLeft;
    float y = blockTop;
    float depth = 0;
    for (size_t i = 0; i < m_Text.size(); ++i, counts.vertices += kVerticesPerUnit) {
        const char16_t unit = m_Text[i];
        TextVertex* const quad = vertices + counts.vertices;
        if (unit == u' ' || unit == u'\t' || unit == u'\n') {
            if (unit == u'\t') x = lineLeft + GetNextTabStop(x - lineLeft);
            if (unit == u'\n') {
                x = blockLeft;
                depth += GetLineHeight();
                y = blockTop - snap(depth);
            }
            // No triangle uses them.
            std::fill_n(quad, kVerticesPerUnit, TextVertex{{snap(x), y, offsetZ}, {}});
            if (unit == u' ') x += GetWidth(unit);
            if (unit == u'\n') x = lineLeft = getLineLeft(i + 1);
            continue;
        }
        if (i > 0) x += m_Font.GetKerning(m_Text[i - 1], unit) * scale;
        Rectf vert, uv;
        m_Font.GetCharacterRects(unit, vert, uv);
        const float exactLeft = x + vert.x * scale, exactTop = y + vert.y * scale;
        const float left = snap(exactLeft), right = snap(exactLeft + vert.width * scale);
        const float top = snap(exactTop), bottom = snap(exactTop + vert.height * scale);
        quad[0] = {{left, top, offsetZ}, {uv.x, uv.y + uv.height}};
        quad[1] = {{right, top, offsetZ}, {uv.x + uv.width, uv.y + uv.height}};
        quad[2] = {{right, bottom, offsetZ}, {uv.x + uv.width, uv.y}};
        quad[3] = {{left, bottom, offsetZ}, {uv.x, uv.y}};
        for (const uint32_t corner : {1, 2, 0, 2, 3, 0})
            indices[counts.indices++] = static_cast<uint16_t>(counts.vertices + corner);
        x += GetWidth(unit);
        if (snaps) x = std::round(x);
    }
    return counts;
}
