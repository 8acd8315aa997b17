#pragma once

#include <cstdint>
#include <string_view>

#include "Platform/Geometry.h"

namespace Platform {

class Font;

struct Color {
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 1;
};
inline constexpr Color kBlack = {0, 0, 0};
inline constexpr Color kWhite = {1, 1, 1};

// The window's textures. Names are shared with the game's context, where the engine uses even numbers.
enum WindowTexture : uint32_t {
    kSurfaceTexture = 1,
    kMovieTexture = 3,
    kTextTexture = 5,
};

// Which row of the picture comes first in the buffer that is drawn into.
enum class RowOrder { kBottomFirst, kTopFirst };

// Draws rectangles and text in picture points, from the top left. The window's context must be current.
class Canvas {
 public:
    // The picture fills the viewport, given in pixels from the bottom left.
    Canvas(Size picture, const Rect& viewport, RowOrder rowOrder, Font& font);

    Size Picture() const { return m_Picture; }

    void Fill(const Rect& where, Color color);
    // Draws the whole texture, first row at the top, tinted by the colour.
    void DrawTexture(uint32_t texture, const Rect& where, Color color = kWhite);
    // Takes texture coordinates for the top left, bottom left, top right and bottom right corners.
    void DrawTexture(uint32_t texture, const Rect& where, const float (&coordinates)[8],
                     Color color = kWhite);

    // Draws one line of UTF-8 text, `size` points high. `where` is its top left corner.
    void DrawText(std::string_view text, Point where, float size, Color color);
    void DrawCenteredText(std::string_view text, const Rect& where, float size, Color color);
    float MeasureText(std::string_view text, float size) const;

 private:
    Size m_Picture;
    Font& m_Font;
};

// Binds the texture and sets linear filtering and edge clamping.
void BindWindowTexture(uint32_t texture);

}  // namespace Platform
