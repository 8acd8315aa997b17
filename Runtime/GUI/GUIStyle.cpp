#include "Runtime/GUI/GUIStyle.h"

#include <algorithm>
#include <utility>

#include "Runtime/GUI/Font.h"
#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/Report.h"

constexpr float kTabSize = 16;

GUIAppearance& GetGUIAppearance() {
    static GUIAppearance appearance;
    return appearance;
}

const GUIStyleState& GUIStyle::GetState(const GUIControlState& control) const {
    const bool isOn = control.isOn;
    const GUIStyleState& hoverState = isOn ? onHover : hover;
    const GUIStyleState& focusedState = isOn ? onFocused : focused;
    const GUIStyleState& activeState = isOn ? onActive : active;
    const auto hasBackground = [](const GUIStyleState& state) {
        return state.background.Resolve() != nullptr;
    };
    if (GetGUIAppearance().isEnabled) {
        if (control.isActive && control.isHover && hasBackground(activeState)) return activeState;
        if (control.hasKeyboardFocus && hasBackground(focusedState)) return focusedState;
        if ((control.isHover || control.hasKeyboardFocus) && hasBackground(hoverState)) return hoverState;
    }
    return isOn && hasBackground(onNormal) ? onNormal : normal;
}

Font* GUIStyle::GetFont() const {
    if (Font* own = font) return own;
    if (Font* common = GetGUIAppearance().defaultFont) return common;
    Font* builtin = GetDefaultFont();
    static bool wasReported = false;
    if ((!builtin || !builtin->GetMaterial().Resolve()) && !std::exchange(wasReported, true))
        ReportWarning("Couldn't load default font or font material!");
    return builtin;
}

float GUIStyle::GetLineHeight() const {
    const Font* used = GetFont();
    return used ? used->GetLineSpacing() / used->GetPixelScale() : 0;
}

TextMeshCacheEntry* GUIStyle::GetUnwrappedTextMesh(const GUIContent& content) const {
    if (imagePosition == kImageOnly) return nullptr;
    return TextMeshCache::Get(content.text, GetFont(), alignment, 0, kTabSize);
}

TextMeshCacheEntry* GUIStyle::GetTextMesh(const Rectf& rect, const GUIContent& content) const {
    if (!wordWrap || imagePosition == kImageOnly) return GetUnwrappedTextMesh(content);
    const Rectf area = GetContentArea(rect);
    float width = area.width;
    if (imagePosition == kImageLeft) width -= FitImage(content.image, {area.width, area.height}).x;
    return TextMeshCache::Get(content.text, GetFont(), alignment, width, kTabSize);
}

Vector2f GUIStyle::CalcSize(const GUIContent& content) const {
    const Vector2f text = content.text.empty() ? Vector2f{} : GetTextSize(GetUnwrappedTextMesh(content));
    Vector2f size = CombineSizes(imagePosition, text, GetImageSize(content.image));
    if (content.text.empty() && !content.image && imagePosition != kImageOnly) size.y = GetLineHeight();
    return {fixedWidth != 0 ? fixedWidth : size.x + padding.GetHorizontal(),
            fixedHeight != 0 ? fixedHeight : size.y + padding.GetVertical()};
}

float GUIStyle::CalcHeight(const GUIContent& content, float width) const {
    if (fixedHeight != 0) return fixedHeight;
    // High enough that images are not scaled down.
    constexpr float kAnyHeight = 1000;
    const Vector2f text = GetTextSize(GetTextMesh({0, 0, width, kAnyHeight}, content));
    return CombineSizes(imagePosition, text, GetImageSize(content.image)).y + padding.GetVertical();
}

void GUIStyle::CalcMinMaxWidth(const GUIContent& content, float& minWidth, float& maxWidth) const {
    minWidth = maxWidth = fixedWidth;
    if (fixedWidth != 0) return;
    // Texts that wrap are not made narrower than this.
    constexpr float kLeastTextWidth = 32;
    const Vector2f text = GetTextSize(GetUnwrappedTextMesh(content));
    const Vector2f narrowText = {wordWrap ? std::min(text.x, kLeastTextWidth) : text.x, text.y};
    const Vector2f image = GetImageSize(content.image);
    minWidth = CombineSizes(imagePosition, narrowText, image).x + padding.GetHorizontal();
    maxWidth = CombineSizes(imagePosition, text, image).x + padding.GetHorizontal();
}

int32_t GUIStyle::GetCursorStringIndex(const Rectf& rect, const GUIContent& content,
                                       const Vector2f& point) const {
    const TextMeshCacheEntry* text = GetTextMesh(rect, content);
    return text ? text->GetCursorStringIndex(GetContentArea(rect), point - contentOffset) : 0;
}

Vector2f GUIStyle::GetCursorPixelPosition(const Rectf& rect, const GUIContent& content, int32_t index) const {
    const TextMeshCacheEntry* text = GetTextMesh(rect, content);
    return text ? text->GetCursorPixelPosition(GetContentArea(rect), index) + contentOffset : Vector2f{};
}
