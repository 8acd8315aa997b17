#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/GUI/TextLayout.h"

class Mesh;

// The text of a GUI control, ready to be drawn and measured.
class TextMeshCacheEntry {
 public:
    TextMeshCacheEntry(std::u16string_view text, const Font& font, TextAnchor anchor, float wrapWidth,
                       float tabSize);
    TextMeshCacheEntry(const TextMeshCacheEntry&) = delete;
    ~TextMeshCacheEntry();

    // Falls back to the default font if its own was destroyed.
    Font* GetFont() const;
    // Relative to the text's position; the height is that of its lines.
    const Rectf& GetBounds() const { return m_Layout.bounds; }
    float GetLineHeight() const { return m_Layout.lineHeight; }
    // The text's origin when it is anchored in a rectangle. All positions are in the rectangle's space.
    Vector2f GetTextPosition(const Rectf& rect) const;
    int32_t GetCursorStringIndex(const Rectf& rect, const Vector2f& point) const;
    // Before the unit with this index, or at the end of the text.
    Vector2f GetCursorPixelPosition(const Rectf& rect, int32_t index) const;

    // The caller has set a material's pass.
    void Draw();

 private:
    friend class TextMeshCache;

    bool IsFor(PPtr<Font> font, std::optional<TextAnchor> anchor, float wrapWidth, float tabSize) const;

    float m_WrapWidth;
    float m_TabSize;
    TextAnchor m_Anchor;
    PPtr<Font> m_Font;
    std::u16string m_Text;
    TextLayout m_Layout;
    PPtr<Mesh> m_Mesh;
    // Rendered frames, as the time manager counts them.
    int32_t m_LastUsedFrame = 0;
};

// The GUI draws and measures the same texts frame after frame: those of the last frames are kept.
class TextMeshCache {
 public:
    static constexpr std::optional<TextAnchor> kAnyAnchor = std::nullopt;

    // Returns null if there is neither a font nor a default font. A wrap width of 0 disables wrapping.
    static TextMeshCacheEntry* Get(std::u16string_view text, const Font* font,
                                   std::optional<TextAnchor> anchor, float wrapWidth, float tabSize);
    // Called once a frame; evicts the entries that have not been used lately.
    static void Cleanup();
    static void Clear();
};
