#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"

class Texture;

// One character of a font.
struct CharacterInfo {
    static constexpr const char* kTypeName = "CharacterInfo";
    template <class Context>
    void Transfer(Context& transfer);

    static constexpr int32_t kOwnPosition = -1;

    // The character code minus the font's start offset, or kOwnPosition for its index in the font's list.
    int32_t index = kOwnPosition;
    // The glyph's rectangle in the texture.
    Rectf uv;
    // The glyph's quad relative to the pen: x and y of the top left corner, y upwards, and a negative height.
    // The pen moves along the top of the line.
    Rectf vert;
    // How far the pen advances.
    float width = 0;
};

// Glyphs in one texture, with their metrics. Metrics are in glyph units: pixels of the texture or, in a grid
// font, where every character fills one cell of a regular grid, cells.
class Font : public NamedObject {
    ENGINE_CLASS(Font, NamedObject, 128)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    void OnDataReady(DataReadyMode mode) override;

    int32_t GetCharacterIndex(int32_t code) const;
    float GetCharacterWidth(int32_t code) const;
    // Both are all zero for characters that the font lacks.
    void GetCharacterRects(int32_t code, Rectf& vert, Rectf& uv) const;
    bool HasCharacter(int32_t code) const;
    // The extra advance between two characters.
    float GetKerning(uint16_t left, uint16_t right) const;
    // The unit of tab sizes.
    float GetTabUnitWidth() const;
    float GetLineSpacing() const { return m_LineSpacing; }
    // Glyph units in a pixel of the texture.
    float GetPixelScale() const;
    bool IsGridFont() const { return m_GridFont; }

    Texture* GetTexture() const;
    PPtr<Material> GetMaterial() const { return m_DefaultMaterial; }
    void SetMaterial(PPtr<Material> material) { m_DefaultMaterial = material; }
    // An offset in pixels that is added to the position of GUI text.
    const Vector2f& GetHackedOffset() const { return m_HackedOffset; }
    void SetHackedOffset(const Vector2f& offset) { m_HackedOffset = offset; }

    // Replaces the characters; the font is no grid font afterwards.
    void SetCharacters(std::vector<CharacterInfo> characters, float lineSpacing);

 private:
    using KerningPair = std::pair<uint16_t, uint16_t>;
    using CharacterFactor = std::pair<int32_t, float>;
    static constexpr int32_t kLowCharacterCount = 256;

    void BuildCharacterTables();
    // Returns null for a missing character.
    const CharacterInfo* FindCharacter(int32_t index) const;

    int32_t m_AsciiStartOffset = 0;
    int32_t m_FontCountX = 16;
    int32_t m_FontCountY = 16;
    float m_Kerning = 1;
    float m_LineSpacing = 0.1f;
    std::vector<CharacterFactor> m_PerCharacterKerning;
    int32_t m_ConvertCase = 0;
    PPtr<Material> m_DefaultMaterial;
    std::vector<CharacterInfo> m_CharacterRects;
    PPtr<Texture> m_Texture;
    std::map<KerningPair, float> m_KerningValues;
    bool m_GridFont = true;

    // Lookup tables: low indices directly, the others sorted for binary search.
    std::array<CharacterInfo, kLowCharacterCount> m_LowCharacters;
    std::vector<CharacterInfo> m_HighCharacters;
    std::vector<CharacterFactor> m_WidthFactors;
    Vector2f m_HackedOffset;
};

// The built-in font, for text that has none. Null if it is missing from the data or was destroyed.
Font* GetDefaultFont();
