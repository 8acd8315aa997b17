#pragma once

#include <cstddef>
#include <map>
#include <string_view>

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace Platform {

// A decoded UTF-8 character. An invalid byte counts as one character.
struct Character {
    char32_t code = 0;
    size_t length = 0;  // in bytes
};
Character FirstCharacter(std::string_view text);

// The font of the system's views. Glyphs are rasterised into a texture on demand, large enough to stay sharp
// in an enlarged window. The window's context must be current.
class Font {
 public:
    Font();
    ~Font();
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    static constexpr float kPaintedSize = 36;  // pixels
    static constexpr int kTextureWidth = 1024;
    static constexpr int kTextureHeight = 512;

    // Position in the texture and metrics, in pixels at kPaintedSize.
    struct Glyph {
        int x = 0, y = 0;
        int width = 0, height = 0;
        int left = 0, top = 0;  // bitmap offset from the pen on the baseline; up is positive
        float advance = 0;
    };
    const Glyph& FindGlyph(char32_t code);

 private:
    Glyph Paint(char32_t code);
    void Clear();
    bool FindRoom(int width, int height);

    FT_LibraryRec_* m_Library = nullptr;
    FT_FaceRec_* m_Face = nullptr;
    std::map<char32_t, Glyph> m_Glyphs;
    // The next free position, and the top of the next row.
    int m_X = 0, m_Y = 0, m_NextRow = 0;
};

}  // namespace Platform
