#include "Platform/Canvas.h"

#include <SDL_opengles.h>

#include "Platform/Font.h"

namespace Platform {

Canvas::Canvas(Size picture, const Rect& viewport, RowOrder rowOrder, Font& font)
    : m_Picture(picture), m_Font(font) {
    glViewport(GLint(viewport.x), GLint(viewport.y), GLsizei(viewport.width), GLsizei(viewport.height));
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    if (rowOrder == RowOrder::kTopFirst) glScalef(1, -1, 1);
    glOrthof(0, picture.width, picture.height, 0, -1, 1);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    glEnableClientState(GL_VERTEX_ARRAY);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
}

static void DrawRect(const Rect& where, Color color) {
    const float right = where.x + where.width;
    const float bottom = where.y + where.height;
    const float corners[] = {where.x, where.y, where.x, bottom, right, where.y, right, bottom};
    glColor4f(color.red, color.green, color.blue, color.alpha);
    glVertexPointer(2, GL_FLOAT, 0, corners);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

void Canvas::Fill(const Rect& where, Color color) {
    glDisable(GL_TEXTURE_2D);
    glEnable(GL_BLEND);
    DrawRect(where, color);
}

void Canvas::DrawTexture(uint32_t texture, const Rect& where, Color color) {
    DrawTexture(texture, where, {0, 0, 0, 1, 1, 0, 1, 1}, color);
}

void Canvas::DrawTexture(uint32_t texture, const Rect& where, const float (&coordinates)[8], Color color) {
    // The surface is opaque, whatever the game left in its alpha channel.
    if (texture == kSurfaceTexture) {
        glDisable(GL_BLEND);
    } else {
        glEnable(GL_BLEND);
    }
    glEnable(GL_TEXTURE_2D);
    glBindTexture(GL_TEXTURE_2D, texture);
    glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    glTexCoordPointer(2, GL_FLOAT, 0, coordinates);
    DrawRect(where, color);
    glDisableClientState(GL_TEXTURE_COORD_ARRAY);
}

void Canvas::DrawText(std::string_view text, Point where, float size, Color color) {
    constexpr float kBaseline = 0.8f;  // distance from the top, as a fraction of the size
    const float scale = size / Font::kPaintedSize;
    where.y += size * kBaseline;
    while (!text.empty()) {
        const Character character = FirstCharacter(text);
        text.remove_prefix(character.length);
        const Font::Glyph& glyph = m_Font.FindGlyph(character.code);
        const float left = float(glyph.x) / Font::kTextureWidth, top = float(glyph.y) / Font::kTextureHeight;
        const float right = float(glyph.x + glyph.width) / Font::kTextureWidth;
        const float bottom = float(glyph.y + glyph.height) / Font::kTextureHeight;
        DrawTexture(kTextTexture,
                    {where.x + glyph.left * scale, where.y - glyph.top * scale, glyph.width * scale,
                     glyph.height * scale},
                    {left, top, left, bottom, right, top, right, bottom}, color);
        where.x += glyph.advance * scale;
    }
}

void Canvas::DrawCenteredText(std::string_view text, const Rect& where, float size, Color color) {
    DrawText(text,
             {where.x + (where.width - MeasureText(text, size)) / 2, where.y + (where.height - size) / 2},
             size, color);
}

float Canvas::MeasureText(std::string_view text, float size) const {
    float width = 0;
    while (!text.empty()) {
        const Character character = FirstCharacter(text);
        text.remove_prefix(character.length);
        width += m_Font.FindGlyph(character.code).advance;
    }
    return width * size / Font::kPaintedSize;
}

void BindWindowTexture(uint32_t texture) {
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

}  // namespace Platform
