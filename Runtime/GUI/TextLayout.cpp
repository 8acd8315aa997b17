#include "Runtime/GUI/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "Runtime/GUI/Font.h"

namespace {

enum Column { kLeft, kCenter, kRight };

Column GetColumn(TextAnchor anchor) {
    return static_cast<Column>(anchor % 3);
}

float GetAlignmentOffset(Column column, float lineWidth) {
    if (column == kLeft) return 0;
    return column == kCenter ? std::round(-lineWidth / 2) : -lineWidth;
}

// Walks over the text with a pen. A line is aligned when it is complete.
class Layouter {
 public:
    Layouter(TextLayout& layout, const Font& font, float unitSize, TextAnchor anchor, float wrapWidth,
             float tabSize)
        : m_Layout(layout),
          m_Font(font),
          m_UnitSize(unitSize),
          m_Column(GetColumn(anchor)),
          m_WrapWidth(wrapWidth),
          m_TabSize(tabSize) {}

    void AddSpace(size_t unit) {
        BeginWhiteSpace();
        m_Word.start = unit + 1;
        const float advance = m_UnitSize * m_Font.GetCharacterWidth(' ');
        m_Pen.x += advance;
        m_PendingSpace += advance;
        m_Word.left = m_Pen.x;
        m_Word.width = 0;
    }

    void AddTab(size_t unit) {
        BeginWhiteSpace();
        const float stop = m_TabSize > 0 ? (std::floor(m_Pen.x / m_TabSize) + 1) * m_TabSize : m_Pen.x;
        if (IsBeyondWrapWidth(stop)) {
            EndLine(unit + 1, m_LineWidth);
            m_Pen.x = m_TabSize;
        } else {
            m_Pen.x = stop;
        }
        m_LineWidth = m_Pen.x;
        m_PendingSpace = 0;
        m_Word = {unit + 1, m_Pen.x, 0};
    }

    void AddLineBreak(size_t unit) {
        EndLine(unit + 1, m_LineWidth);
        m_Pen.x = m_LineWidth = m_PendingSpace = 0;
        m_Word = {unit + 1, 0, 0};
    }

    void AddCharacter(size_t unit, char16_t previous, char16_t character) {
        m_Pen.x += m_UnitSize * m_Font.GetKerning(previous, character);
        AddQuad(unit, character);
        const float advance = std::round(m_UnitSize * m_Font.GetCharacterWidth(character));
        // A character that is wider than a line has one for itself, without an empty one above it.
        if (IsBeyondWrapWidth(m_Pen.x + advance) && m_Pen.x > 0) WrapBefore(unit);
        m_Pen.x += advance;
        m_LineWidth += m_PendingSpace + advance;
        m_Word.width += advance;
        m_PendingSpace = 0;
    }

    const Vector2f& GetPen() const { return m_Pen; }
    float GetWidth() const { return m_Width; }

 private:
    struct Word {
        size_t start = 0;  // its first unit
        float left = 0;
        float width = 0;
    };

    bool IsBeyondWrapWidth(float x) {
        const bool isBeyond = m_WrapWidth != 0 && x > m_WrapWidth;
        constexpr float kInfinity = std::numeric_limits<float>::infinity();
        m_Layout.leastWrapWidth = std::max(m_Layout.leastWrapWidth, isBeyond ? kInfinity : x);
        return isBeyond;
    }

    void BeginWhiteSpace() {
        if (m_PendingSpace == 0) m_WhiteSpaceLeft = m_Pen.x;
    }

    // The word that the character belongs to begins a new line. A word that is longer than a line breaks
    // here.
    void WrapBefore(size_t unit) {
        if (m_Word.start == m_LineStart) {
            m_Word = {unit, m_Pen.x, 0};
            m_WhiteSpaceLeft = m_Pen.x;
        }
        const float lineHeight = m_Layout.lineHeight;
        EndLine(m_Word.start, m_WhiteSpaceLeft);
        Move(m_Word.start, unit + 1, {-m_Word.left, lineHeight});
        m_Pen.x -= m_Word.left;
        m_Word.left = m_PendingSpace = 0;
        m_LineWidth = m_Word.width;
    }

    void EndLine(size_t end, float width) {
        Move(m_LineStart, end, {GetAlignmentOffset(m_Column, width), 0});
        m_Width = std::max(m_Width, width);
        m_Pen.y += m_Layout.lineHeight;
        m_LineStart = end;
    }

    // Moves the units from `start` up to, but not including, `end`.
    void Move(size_t start, size_t end, const Vector2f& offset) {
        constexpr size_t kVertices = TextGenerator::kVerticesPerUnit;
        for (Vector2f& cursor : std::span(m_Layout.cursors).subspan(start, end - start))
            cursor = cursor + offset;
        const size_t vertexEnd = std::min(end * kVertices, m_Layout.positions.size());
        for (size_t i = start * kVertices; i < vertexEnd; ++i)
            m_Layout.positions[i] = m_Layout.positions[i] + Vector3f{offset.x, offset.y, 0};
    }

    void AddQuad(size_t unit, char16_t character) {
        Rectf vert, uv;
        m_Font.GetCharacterRects(character, vert, uv);
        const float left = m_Pen.x + std::round(m_UnitSize * vert.x);
        const float right = left + std::round(m_UnitSize * vert.width);
        const float top = m_Pen.y - std::round(m_UnitSize * vert.y);
        const float bottom = top - std::round(m_UnitSize * vert.height);
        const size_t first = unit * TextGenerator::kVerticesPerUnit;
        const Vector3f corners[] = {{left, top, 0}, {right, top, 0}, {right, bottom, 0}, {left, bottom, 0}};
        const Vector2f cornerUVs[] = {{uv.x, uv.y + uv.height},
                                      {uv.x + uv.width, uv.y + uv.height},
                                      {uv.x + uv.width, uv.y},
                                      {uv.x, uv.y}};
        std::ranges::copy(corners, m_Layout.positions.begin() + static_cast<ptrdiff_t>(first));
        std::ranges::copy(cornerUVs, m_Layout.uvs.begin() + static_cast<ptrdiff_t>(first));
        if (unit >= TextLayout::kMaxDrawnUnits) return;
        for (const size_t corner : {1, 2, 0, 2, 3, 0})
            m_Layout.triangles.push_back(static_cast<uint16_t>(first + corner));
    }

    TextLayout& m_Layout;
    const Font& m_Font;
    const float m_UnitSize;  // pixels in a glyph unit
    const Column m_Column;
    const float m_WrapWidth;
    const float m_TabSize;

    Vector2f m_Pen;
    size_t m_LineStart = 0;
    // Without white space at its end, which is pending until a character follows.
    float m_LineWidth = 0;
    float m_PendingSpace = 0;
    float m_WhiteSpaceLeft = 0;
    Word m_Word;
    float m_Width = 0;
};

}  // namespace

TextLayout::TextLayout(std::u16string_view text, const Font& font, TextAnchor anchor, float wrapWidth,
                       float tabSize)
    : positions(text.size() * TextGenerator::kVerticesPerUnit), uvs(positions.size()) {
    const float unitSize = 1 / font.GetPixelScale();
    lineHeight = std::round(unitSize * font.GetLineSpacing());
    cursors.reserve(text.size() + 1);
    triangles.reserve(std::min(text.size(), kMaxDrawnUnits) * TextGenerator::kIndicesPerUnit);

    Layouter layouter(*this, font, unitSize, anchor, wrapWidth, tabSize);
    for (size_t i = 0; i <= text.size(); ++i) {
        cursors.push_back(layouter.GetPen());
        const char16_t unit = i < text.size() ? text[i] : u'\n';
        switch (unit) {
            case u' ':
                layouter.AddSpace(i);
                break;
            case u'\t':
                layouter.AddTab(i);
                break;
            case u'\n':
                layouter.AddLineBreak(i);
                break;
            default:
                layouter.AddCharacter(i, i > 0 ? text[i - 1] : u'\0', unit);
        }
    }
    const float width = layouter.GetWidth();
    bounds = {std::round(GetAlignmentOffset(GetColumn(anchor), width)), 0, std::round(width),
              layouter.GetPen().y};
}

int32_t TextLayout::FindCursor(const Vector2f& point) const {
    // The cursors run line by line, each from left to right. Compares the middle between a cursor and its
    // neighbours with the point; ends of lines have none.
    const auto compare = [&](size_t i) {
        const Vector2f& cursor = cursors[i];
        if (point.y >= cursor.y + lineHeight) return -1;
        if (point.y < cursor.y) return 1;
        const bool hasNext = i + 1 < cursors.size() && cursors[i + 1].y == cursor.y;
        if (hasNext && (cursors[i + 1].x + cursor.x) / 2 < point.x) return -1;
        const bool hasPrevious = i > 0 && cursors[i - 1].y == cursor.y;
        return hasPrevious && point.x < (cursors[i - 1].x + cursor.x) / 2 ? 1 : 0;
    };
    int32_t low = 0;
    int32_t high = static_cast<int32_t>(cursors.size()) - 1;
    while (low <= high) {
        const int32_t middle = (low + high) / 2;
        const int order = compare(static_cast<size_t>(middle));
        if (order == 0) return middle;
        (order < 0 ? low : high) = middle - order;
    }
    return std::max(high, 0);
}
