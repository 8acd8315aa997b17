#pragma once

#include <cstddef>
#include <map>
#include <string_view>

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace Platform {

// A character of UTF-8 text and what follows it. A byte that starts no character counts as one of its own.
struct Character {
    char32_t code = 0;
    size_t length = 0;  // in bytes
};
Character FirstCharacter(std::string_view text);

// Letters for the phone's own views. They are painted into a texture as they are needed, while the window's
// context is current, at a size that still looks good when the picture is enlarged.
class Font {
 public:
    Font();
    ~Font();
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    static constexpr float kPaintedSize = 36;  // pixels
    static constexpr int kTextureWidth = 1024;
    static constexpr int kTextureHeight = 512;

    // In the texture and in pixels of the painted size.
    struct Glyph {
        int x = 0, y = 0;
        int width = 0, height = 0;
        int left = 0, top = 0;  // of the picture, from the pen on the baseline; up is positive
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
    // The next free place, and where the row of glyphs below it starts.
    int m_X = 0, m_Y = 0, m_NextRow = 0;
};

}  // namespace Platform
