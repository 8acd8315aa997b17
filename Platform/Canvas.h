#pragma once

#include <cstdint>
#include <string_view>

#include "Platform/Geometry.h"

namespace Platform {

class Font;

struct Colour {
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 1;
};
inline constexpr Colour kBlack = {0, 0, 0};
inline constexpr Colour kWhite = {1, 1, 1};

// Textures of the window's own. The contexts share their names with the engine, which names its textures with
// even numbers.
enum WindowTexture : uint32_t {
    kSurfaceTexture = 1,
    kMovieTexture = 3,
    kTextTexture = 5,
};

// Draws flat rectangles in points of the picture, from its top left, while the window's context is current.
class Canvas {
 public:
    // The picture fills the viewport, given in pixels from the bottom left.
    Canvas(Size picture, const Rect& viewport, Font& font);

    Size Picture() const { return m_Picture; }

    void Fill(const Rect& where, Colour colour);
    // The whole texture, whose first row is at the top. A colour tints it.
    void DrawTexture(uint32_t texture, const Rect& where, Colour colour = kWhite);
    // Coordinates in the texture for the corners top left, bottom left, top right and bottom right.
    void DrawTexture(uint32_t texture, const Rect& where, const float (&coordinates)[8],
                     Colour colour = kWhite);

    // One line of UTF-8 text, `size` points high, from its top left.
    void DrawText(std::string_view text, Point where, float size, Colour colour);
    void DrawCenteredText(std::string_view text, const Rect& where, float size, Colour colour);
    float MeasureText(std::string_view text, float size) const;

 private:
    Size m_Picture;
    Font& m_Font;
};

// Makes the texture the bound one, with the settings for pictures that are drawn flat.
void BindWindowTexture(uint32_t texture);

}  // namespace Platform
