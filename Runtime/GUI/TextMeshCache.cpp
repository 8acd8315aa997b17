#include "Runtime/GUI/TextMeshCache.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <span>
#include <unordered_map>

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Camera/DrawMesh.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

// By their text, which each entry owns.
static auto& Entries() {
    static std::unordered_multimap<std::u16string_view, std::unique_ptr<TextMeshCacheEntry>> entries;
    return entries;
}

TextMeshCacheEntry::TextMeshCacheEntry(std::u16string_view text, const Font& font, TextAnchor anchor,
                                       float wrapWidth, float tabSize)
    : m_WrapWidth(wrapWidth),
      m_TabSize(tabSize),
      m_Anchor(anchor),
      m_Font(&font),
      m_Text(text),
      m_Layout(text, font, anchor, wrapWidth, tabSize) {
    Mesh* mesh = NewObject<Mesh>();
    mesh->SetHideFlags(kHideFlagsEngineOwned);
    m_Mesh = mesh;
    const size_t drawn = std::min(text.size(), TextLayout::kMaxDrawnUnits);
    if (drawn < text.size())
        ReportWarning(FormatString("A text of the GUI has %zu characters; only the first %zu are shown.",
                                   text.size(), drawn));
    const size_t vertexCount = drawn * TextGenerator::kVerticesPerUnit;
    mesh->SetVertices(std::span(m_Layout.positions).first(vertexCount));
    mesh->SetUV(std::span(m_Layout.uvs).first(vertexCount));
    mesh->SetTriangles16(m_Layout.triangles, 0);
}

TextMeshCacheEntry::~TextMeshCacheEntry() {
    DestroyObjectNow(m_Mesh);
}

bool TextMeshCacheEntry::IsFor(PPtr<Font> font, std::optional<TextAnchor> anchor, float wrapWidth,
                               float tabSize) const {
    const float lineWidth = wrapWidth != 0 ? wrapWidth : std::numeric_limits<float>::max();
    const bool isWrappedAlike = wrapWidth == m_WrapWidth || lineWidth >= m_Layout.leastWrapWidth;
    return isWrappedAlike && font == m_Font && (anchor == m_Anchor || anchor == TextMeshCache::kAnyAnchor) &&
           tabSize == m_TabSize;
}

Font* TextMeshCacheEntry::GetFont() const {
    Font* font = m_Font;
    return font ? font : GetDefaultFont();
}

Vector2f TextMeshCacheEntry::GetTextPosition(const Rectf& rect) const {
    const Vector2f fractions = GetAnchorFractions(m_Anchor);
    const Vector2f position = {std::round(rect.x + rect.width * fractions.x),
                               std::round(rect.y + (rect.height - m_Layout.bounds.height) * fractions.y)};
    const Font* font = GetFont();
    return font ? position + font->GetHackedOffset() : position;
}

int32_t TextMeshCacheEntry::GetCursorStringIndex(const Rectf& rect, const Vector2f& point) const {
    return m_Layout.FindCursor(point - GetTextPosition(rect));
}

Vector2f TextMeshCacheEntry::GetCursorPixelPosition(const Rectf& rect, int32_t index) const {
    const int32_t end = static_cast<int32_t>(m_Text.size());
    return m_Layout.cursors[static_cast<size_t>(std::clamp(index, 0, end))] + GetTextPosition(rect);
}

void TextMeshCacheEntry::Draw() {
    if (Mesh* mesh = m_Mesh) DrawMeshSubset(*mesh, 0);
    m_LastUsedFrame = GetTimeManager().GetRenderedFrameCount();
}

TextMeshCacheEntry* TextMeshCache::Get(std::u16string_view text, const Font* font,
                                       std::optional<TextAnchor> anchor, float wrapWidth, float tabSize) {
    if (!font) font = GetDefaultFont();
    if (!font) return nullptr;
    for (auto [entry, end] = Entries().equal_range(text); entry != end; ++entry) {
        if (!entry->second->IsFor(font, anchor, wrapWidth, tabSize)) continue;
        entry->second->m_LastUsedFrame = GetTimeManager().GetRenderedFrameCount();
        return entry->second.get();
    }
    const TextAnchor ownAnchor = anchor.value_or(kUpperLeft);
    auto added = std::make_unique<TextMeshCacheEntry>(text, *font, ownAnchor, wrapWidth, tabSize);
    const std::u16string_view ownText = added->m_Text;
    return Entries().emplace(ownText, std::move(added))->second.get();
}

void TextMeshCache::Cleanup() {
    constexpr int32_t kFramesToKeep = 5;
    const int32_t frame = GetTimeManager().GetRenderedFrameCount();
    // A long list has hundreds of entries, which are costly to visit in each frame.
    if (frame % kFramesToKeep != 0) return;
    std::erase_if(Entries(),
                  [=](const auto& entry) { return frame - entry.second->m_LastUsedFrame > kFramesToKeep; });
}

void TextMeshCache::Clear() {
    Entries().clear();
}
