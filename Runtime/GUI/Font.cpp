#include "Runtime/GUI/Font.h"

#include <algorithm>

#include "Runtime/GUI/TextMesh.h"
#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

// The text cache refers to fonts, so it is cleared when the class is cleaned up.
IMPLEMENT_ENGINE_CLASS(Font, nullptr, &TextMeshCache::Clear)

enum CaseConversion : int32_t { kConvertToUpper = 1, kConvertToLower = 2 };

template <class Context>
void CharacterInfo::Transfer(Context& transfer) {
    transfer.SetVersion(2);
    transfer.Transfer(index, "index");
    transfer.Transfer(uv, "uv");
    transfer.Transfer(vert, "vert");
    transfer.Transfer(width, "width");
    if (!transfer.IsCurrentVersion()) width = vert.width;
}

template <class Context>
void Font::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_AsciiStartOffset, "m_AsciiStartOffset");
    transfer.Transfer(m_FontCountX, "m_FontCountX");
    transfer.Transfer(m_FontCountY, "m_FontCountY");
    transfer.Transfer(m_Kerning, "m_Kerning");
    transfer.Transfer(m_LineSpacing, "m_LineSpacing");
    transfer.Transfer(m_PerCharacterKerning, "m_PerCharacterKerning");
    transfer.Transfer(m_ConvertCase, "m_ConvertCase");
    transfer.Transfer(m_DefaultMaterial, "m_DefaultMaterial");
    transfer.Transfer(m_CharacterRects, "m_CharacterRects", kMetaInternal);
    transfer.Transfer(m_Texture, "m_Texture", kMetaInternal);
    transfer.Transfer(m_KerningValues, "m_KerningValues", kMetaInternal);
    transfer.Transfer(m_GridFont, "m_GridFont", kMetaInternal);
    if (transfer.IsVersion(1)) m_LineSpacing += 1;
}
IMPLEMENT_ENGINE_FIELDS(Font)

static bool HasLowerIndex(const CharacterInfo& a, const CharacterInfo& b) {
    return a.index < b.index;
}

// Of equal keys the first one stays.
template <class T, class Less, class Equal>
static void SortUnique(std::vector<T>& values, Less less, Equal equal) {
    std::stable_sort(values.begin(), values.end(), less);
    values.erase(std::unique(values.begin(), values.end(), equal), values.end());
}

void Font::BuildCharacterTables() {
    m_LowCharacters.fill({});
    m_HighCharacters.clear();
    for (size_t i = 0; i < m_CharacterRects.size(); ++i) {
        CharacterInfo& character = m_CharacterRects[i];
        if (character.index == CharacterInfo::kOwnPosition) character.index = static_cast<int32_t>(i);
        if (character.index >= kLowCharacterCount) {
            m_HighCharacters.push_back(character);
        } else if (character.index >= 0) {
            m_LowCharacters[static_cast<size_t>(character.index)] = character;
        }
    }
    SortUnique(m_HighCharacters, HasLowerIndex,
               [](const CharacterInfo& a, const CharacterInfo& b) { return a.index == b.index; });
}

void Font::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    // Texts are made of 16-bit units.
    constexpr int32_t kCodeCount = 0x10000;
    m_AsciiStartOffset = std::clamp(m_AsciiStartOffset, -kCodeCount, kCodeCount);
    m_FontCountX = std::clamp(m_FontCountX, 1, kCodeCount);
    m_FontCountY = std::clamp(m_FontCountY, 1, kCodeCount);

    m_WidthFactors.clear();
    for (const auto& [code, factor] : m_PerCharacterKerning)
        if (code >= 0 && code < kCodeCount) m_WidthFactors.emplace_back(code - m_AsciiStartOffset, factor);
    SortUnique(
        m_WidthFactors, [](const auto& a, const auto& b) { return a.first < b.first; },
        [](const auto& a, const auto& b) { return a.first == b.first; });
    BuildCharacterTables();

    if (mode == kDataReadyFromFile) return;
    // Existing text meshes are rebuilt with the changed font.
    std::vector<Object*> texts;
    FindAllDerivedObjects(TextMesh::kClassID, &texts);
    for (Object* text : texts) static_cast<TextMesh*>(text)->UpdateMesh();
}

void Font::SetCharacters(std::vector<CharacterInfo> characters, float lineSpacing) {
    m_CharacterRects = std::move(characters);
    m_LineSpacing = lineSpacing;
    m_GridFont = false;
    MarkChanged();
    BuildCharacterTables();
}

int32_t Font::GetCharacterIndex(int32_t code) const {
    if (code >= 0 && code < 128) {
        if (m_ConvertCase == kConvertToUpper) code = ToUpperASCII(static_cast<char>(code));
        if (m_ConvertCase == kConvertToLower) code = ToLowerASCII(static_cast<char>(code));
    }
    return code - m_AsciiStartOffset;
}

const CharacterInfo* Font::FindCharacter(int32_t index) const {
    if (index < 0) return nullptr;
    if (index < kLowCharacterCount) return &m_LowCharacters[static_cast<size_t>(index)];
    CharacterInfo wanted;
    wanted.index = index;
    const auto found =
        std::lower_bound(m_HighCharacters.begin(), m_HighCharacters.end(), wanted, HasLowerIndex);
    return found != m_HighCharacters.end() && found->index == index ? &*found : nullptr;
}

float Font::GetCharacterWidth(int32_t code) const {
    const int32_t index = GetCharacterIndex(code);
    if (!m_GridFont) {
        const CharacterInfo* character = FindCharacter(index);
        return character ? character->width * m_Kerning : 0;
    }
    const auto factor =
        std::lower_bound(m_WidthFactors.begin(), m_WidthFactors.end(), index,
                         [](const CharacterFactor& each, int32_t wanted) { return each.first < wanted; });
    return factor != m_WidthFactors.end() && factor->first == index ? m_Kerning * factor->second : m_Kerning;
}

void Font::GetCharacterRects(int32_t code, Rectf& vert, Rectf& uv) const {
    const int32_t index = GetCharacterIndex(code);
    if (!m_GridFont) {
        const CharacterInfo* character = FindCharacter(index);
        vert = character ? character->vert : Rectf();
        uv = character ? character->uv : Rectf();
        return;
    }
    const float cellWidth = 1.0f / static_cast<float>(m_FontCountX);
    const float cellHeight = 1.0f / static_cast<float>(m_FontCountY);
    const float left = cellWidth * static_cast<float>(index % m_FontCountX);
    const float top = 1 - cellHeight * static_cast<float>(index / m_FontCountX);
    vert = {0, 0, 1, -1};
    uv = {left, top - cellHeight, cellWidth, cellHeight};
}

bool Font::HasCharacter(int32_t code) const {
    const int32_t index = GetCharacterIndex(code);
    if (m_GridFont) return index < int64_t{m_FontCountX} * m_FontCountY;
    const CharacterInfo* character = FindCharacter(index);
    return character && (index >= kLowCharacterCount || character->width != 0);
}

float Font::GetKerning(uint16_t left, uint16_t right) const {
    if (m_KerningValues.empty()) return 0;
    const auto found = m_KerningValues.find({left, right});
    return found != m_KerningValues.end() ? found->second : 0;
}

float Font::GetTabUnitWidth() const {
    return GetCharacterWidth(m_GridFont ? '\t' : ' ');
}

Texture* Font::GetTexture() const {
    static const FastPropertyName kMainTex("_MainTex");
    if (Texture* texture = m_Texture) return texture;
    const Material* material = m_DefaultMaterial;
    return material ? material->GetTexture(kMainTex) : nullptr;
}

float Font::GetPixelScale() const {
    const Texture* texture = GetTexture();
    if (!texture) {
        ReportError("Unable to find texture for font", this);
        return 1;
    }
    if (!m_GridFont) return 1;
    const int32_t cellWidth = texture->GetDataWidth() / m_FontCountX;
    return cellWidth > 0 ? 1.0f / static_cast<float>(cellWidth) : 1;
}

Font* GetDefaultFont() {
    static PPtr<Font> font;
    // A resource that a script has destroyed never loads again, and each attempt reports an error.
    static bool wasDestroyed = false;
    Font* loaded = font;
    if (loaded || wasDestroyed) return loaded;
    loaded = GetBuiltinResource<Font>("Arial Rounded Bold.ttf");
    wasDestroyed = !loaded;
    font = loaded;
    return loaded;
}
