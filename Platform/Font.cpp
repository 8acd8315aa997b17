#include "Platform/Font.h"

#include <SDL_opengles.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <vector>

#include "Platform/Canvas.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

static constexpr char kFontFile[] = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

Character FirstCharacter(std::string_view text) {
    if (text.empty()) return {};
    const auto byte = [text](size_t i) { return static_cast<unsigned char>(text[i]); };
    const size_t length = byte(0) < 0xC0 ? 1 : byte(0) < 0xE0 ? 2 : byte(0) < 0xF0 ? 3 : 4;
    if (length == 1 || length > text.size()) return {byte(0), 1};
    char32_t code = byte(0) & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return {byte(0), 1};
        code = code << 6 | (byte(i) & 0x3F);
    }
    return {code, length};
}

Font::Font() {
    if (FT_Init_FreeType(&m_Library) != 0 || FT_New_Face(m_Library, kFontFile, 0, &m_Face) != 0 ||
        FT_Set_Pixel_Sizes(m_Face, 0, FT_UInt(kPaintedSize)) != 0) {
        ReportError(std::string("Cannot load the font ") + kFontFile);
    }
    Clear();
}

Font::~Font() {
    if (m_Face) FT_Done_Face(m_Face);
    if (m_Library) FT_Done_FreeType(m_Library);
}

const Font::Glyph& Font::FindGlyph(char32_t code) {
    const auto found = m_Glyphs.find(code);
    if (found != m_Glyphs.end()) return found->second;
    const Glyph glyph = Paint(code);
    return m_Glyphs[code] = glyph;
}

void Font::Clear() {
    m_Glyphs.clear();
    m_X = m_Y = m_NextRow = 0;
    // The gaps between glyphs must be transparent, because filtering samples neighbouring pixels.
    const std::vector<uint8_t> empty(size_t(kTextureWidth) * kTextureHeight);
    BindWindowTexture(kTextTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_ALPHA, kTextureWidth, kTextureHeight, 0, GL_ALPHA, GL_UNSIGNED_BYTE,
                 empty.data());
}

// Glyphs are packed in rows. A full texture is cleared; text that has already been drawn is unaffected.
bool Font::FindRoom(int width, int height) {
    constexpr int kGap = 1;
    if (m_X + width > kTextureWidth) {
        m_X = 0;
        m_Y = m_NextRow;
    }
    if (m_Y + height > kTextureHeight) Clear();
    m_NextRow = std::max(m_NextRow, m_Y + height + kGap);
    return width <= kTextureWidth && height <= kTextureHeight;
}

Font::Glyph Font::Paint(char32_t code) {
    if (!m_Face || FT_Load_Char(m_Face, code, FT_LOAD_RENDER) != 0) return {};
    const FT_GlyphSlot slot = m_Face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;

    Glyph glyph;
    glyph.advance = slot->advance.x / 64.0f;
    if (!FindRoom(bitmap.width, bitmap.rows)) return glyph;
    glyph.x = m_X;
    glyph.y = m_Y;
    glyph.width = bitmap.width;
    glyph.height = bitmap.rows;
    glyph.left = slot->bitmap_left;
    glyph.top = slot->bitmap_top;
    m_X += glyph.width + 1;
    if (glyph.width != 0) {
        glBindTexture(GL_TEXTURE_2D, kTextTexture);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, glyph.x, glyph.y, glyph.width, glyph.height, GL_ALPHA,
                        GL_UNSIGNED_BYTE, bitmap.buffer);
    }
    return glyph;
}

}  // namespace Platform
