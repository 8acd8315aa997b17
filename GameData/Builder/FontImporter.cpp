#include "GameData/Builder/FontImporter.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/Graphics/Texture2D.h"

namespace {

constexpr int32_t kDefaultSize = 16;
constexpr int32_t kMaxSize = 200;

// Pixels around each glyph, so that magnified text has soft edges and no bleeding from neighbours.
constexpr int32_t kBorder = 1;

struct Letter {
    int32_t code;
    // The pen's advance, and the glyph's offset from the pen, measured downwards from the top of the line.
    int32_t advance;
    int32_t left, top;
    int32_t width, height;
    std::vector<uint8_t> pixels;  // coverage, top row first
    // In the texture, from its lower left.
    int32_t x = 0, y = 0;
};

struct FontPage {
    std::vector<Letter> letters;
    int32_t lineHeight = 0;
    int32_t textureSize = 0;
};

struct Deleter {
    void operator()(FT_Library library) const { FT_Done_FreeType(library); }
    void operator()(FT_Face face) const { FT_Done_Face(face); }
};
template <class T>
using Handle = std::unique_ptr<std::remove_pointer_t<T>, Deleter>;

struct CodeRange {
    int32_t first, last;
};
// The most needed ones come first, since a large font may not have room for all.
constexpr CodeRange kCodes[] = {
    // Latin, punctuation and currencies.
    {0x0020, 0x007E},
    {0x00A0, 0x017F},
    {0x2010, 0x2027},
    {0x2030, 0x205E},
    {0x20A0, 0x20BF},
    // Cyrillic and Greek.
    {0x0400, 0x052F},
    {0x0370, 0x03FF},
    // Number sign, trade mark, fractions, arrows.
    {0x2116, 0x2116},
    {0x2122, 0x2122},
    {0x2153, 0x215E},
    {0x2190, 0x2199},
    // Minus, root, infinity, comparisons.
    {0x2212, 0x2212},
    {0x221A, 0x221E},
    {0x2248, 0x2248},
    {0x2260, 0x2265},
    // Shapes, stars, faces, card suits and notes, check marks, a heart.
    {0x25A0, 0x25CF},
    {0x2600, 0x2606},
    {0x2639, 0x2642},
    {0x2660, 0x266F},
    {0x2713, 0x2718},
    {0x2764, 0x2764},
    // Latin of other continents, ancient Greek.
    {0x0180, 0x024F},
    {0x1E00, 0x1EFF},
    {0x2C60, 0x2C7F},
    {0x1F00, 0x1FFF},
};

constexpr int32_t kMinTextureSize = 32;
// The largest that the player accepts.
constexpr int32_t kMaxTextureSize = 4096;

// In 64ths of a pixel.
int32_t RoundFixed(FT_Pos value) {
    return static_cast<int32_t>((value + 32) >> 6);
}

std::optional<Letter> DrawLetter(FT_Face face, int32_t code) {
    const FT_UInt glyph = FT_Get_Char_Index(face, static_cast<FT_ULong>(code));
    if (glyph == 0 || FT_Load_Glyph(face, glyph, FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT) != 0)
        return std::nullopt;
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    Letter letter;
    letter.code = code;
    letter.advance = RoundFixed(slot->advance.x);
    letter.left = slot->bitmap_left;
    letter.top = RoundFixed(face->size->metrics.ascender) - slot->bitmap_top;
    letter.width = static_cast<int32_t>(bitmap.width);
    letter.height = static_cast<int32_t>(bitmap.rows);
    for (int32_t row = 0; row < letter.height; ++row) {
        const uint8_t* pixels = bitmap.buffer + static_cast<ptrdiff_t>(row) * bitmap.pitch;
        letter.pixels.insert(letter.pixels.end(), pixels, pixels + letter.width);
    }
    return letter;
}

// Packs the glyphs in rows from the bottom up, the highest first, so that little is lost. Returns false if
// the texture is too small.
bool PlaceLetters(FontPage& page) {
    std::vector<Letter*> letters;
    for (Letter& letter : page.letters) letters.push_back(&letter);
    std::ranges::stable_sort(letters, std::greater(), &Letter::height);
    int32_t x = 0, y = 0, rowHeight = 0;
    for (Letter* letter : letters) {
        const int32_t width = letter->width + 2 * kBorder, height = letter->height + 2 * kBorder;
        if (x + width > page.textureSize) {
            x = 0;
            y += rowHeight;
            rowHeight = 0;
        }
        letter->x = x + kBorder;
        letter->y = y + kBorder;
        x += width;
        rowHeight = std::max(rowHeight, height);
        if (width > page.textureSize || y + rowHeight > page.textureSize) return false;
    }
    return true;
}

// Returns an empty page after an error.
FontPage DrawFont(ImportedFile& file) {
    FontPage page;
    const JsonValue size = file.fields.Take("size");
    const int64_t pixels = size.kind == JsonKind::kNull ? kDefaultSize : size.integer;
    if (pixels < 1 || pixels > kMaxSize) {
        file.input.AddError(size.place, "a font's \"size\" is a number of pixels from 1 to 200");
        return page;
    }
    FT_Library library = nullptr;
    FT_Init_FreeType(&library);
    const Handle<FT_Library> libraryOwner(library);
    FT_Face face = nullptr;
    const FT_Error error = FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(file.contents.data()),
                                              static_cast<FT_Long>(file.contents.size()), 0, &face);
    const Handle<FT_Face> faceOwner(face);
    if (error != 0 || FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels)) != 0) {
        file.input.AddError(file.place, "the font cannot be read");
        return page;
    }
    for (const CodeRange& range : kCodes) {
        for (int32_t code = range.first; code <= range.last; ++code)
            if (std::optional<Letter> letter = DrawLetter(face, code))
                page.letters.push_back(std::move(*letter));
    }
    page.lineHeight = RoundFixed(face->size->metrics.height);
    for (page.textureSize = kMinTextureSize; !PlaceLetters(page);) {
        if (page.textureSize < kMaxTextureSize) {
            page.textureSize *= 2;
        } else {
            page.letters.pop_back();
        }
    }
    return page;
}

}  // namespace

void ImportFont(ImportedFile& file) {
    const FontPage page = DrawFont(file);
    const float texel = 1 / static_cast<float>(std::max(page.textureSize, 1));
    std::vector<CharacterInfo> characters;
    for (const Letter& letter : page.letters) {
        const float width = static_cast<float>(letter.width + 2 * kBorder);
        const float height = static_cast<float>(letter.height + 2 * kBorder);
        characters.push_back({letter.code,
                              {static_cast<float>(letter.x - kBorder) * texel,
                               static_cast<float>(letter.y - kBorder) * texel, width * texel, height * texel},
                              {static_cast<float>(letter.left - kBorder),
                               static_cast<float>(kBorder - letter.top), width, -height},
                              static_cast<float>(letter.advance)});
    }
    static_cast<Font&>(file.object).SetCharacters(std::move(characters), static_cast<float>(page.lineHeight));
}

void ImportFontPicture(ImportedFile& file) {
    const FontPage page = DrawFont(file);
    if (page.letters.empty()) return;
    Texture2D& texture = static_cast<Texture2D&>(file.object);
    texture.Initialize(page.textureSize, page.textureSize, kTextureFormatAlpha8, false);
    const ImageView image = texture.GetImage();
    for (const Letter& letter : page.letters) {
        for (int32_t row = 0; row < letter.height; ++row)
            std::copy_n(letter.pixels.data() + static_cast<ptrdiff_t>(row) * letter.width, letter.width,
                        image.GetRow(letter.y + letter.height - 1 - row) + letter.x);
    }
}
