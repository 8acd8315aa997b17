#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/GUI/GUIContent.h"
#include "Runtime/GUI/RectOffset.h"
#include "Runtime/GUI/TextGenerator.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"

class Font;
class Texture2D;

struct GUIStyleState {
    PPtr<Texture2D> background;
    ColorRGBAf textColor = {0, 0, 0, 1};
};

// The state in which a control is drawn.
struct GUIControlState {
    bool isHover;
    bool isActive;  // pressed
    bool isOn;
    bool hasKeyboardFocus;
};

// The selected part of a text field, in either order; the cursor when both are the same.
struct GUITextSelection {
    int32_t first;
    int32_t last;
    ColorRGBAf cursorColor;
    ColorRGBAf selectionColor;
};

// How a control of the immediate-mode GUI looks: the engine's copy of a script's GUIStyle. Rectangles are in
// the current area of the clip stack, with y downwards, and include the padding.
struct GUIStyle {
    void Draw(const Rectf& rect, const GUIContent& content, const GUIControlState& control) const;
    void DrawWithTextSelection(const Rectf& rect, const GUIContent& content, const GUIControlState& control,
                               const GUITextSelection& selection) const;

    Vector2f CalcSize(const GUIContent& content) const;
    float CalcHeight(const GUIContent& content, float width) const;
    void CalcMinMaxWidth(const GUIContent& content, float& minWidth, float& maxWidth) const;
    // 0 without any font.
    float GetLineHeight() const;
    // Without text to lay out, these return 0 and the origin.
    int32_t GetCursorStringIndex(const Rectf& rect, const GUIContent& content, const Vector2f& point) const;
    Vector2f GetCursorPixelPosition(const Rectf& rect, const GUIContent& content, int32_t index) const;

    // Picks the best match for the control's state among the states that have a background.
    const GUIStyleState& GetState(const GUIControlState& control) const;

    GUIStyleState normal, hover, active, focused;
    GUIStyleState onNormal, onHover, onActive, onFocused;
    // The edges of the background that are not stretched.
    RectOffset border;
    RectOffset margin;
    RectOffset padding;
    // How far the background reaches beyond the control.
    RectOffset overflow;
    // Null selects the default GUI font.
    PPtr<Font> font;
    TextAnchor alignment = kUpperLeft;
    bool wordWrap = false;
    // Whether content that is larger than the control is clipped.
    bool clipping = false;
    ImagePosition imagePosition = kImageLeft;
    Vector2f contentOffset;
    // 0 means not fixed.
    float fixedWidth = 0;
    float fixedHeight = 0;

 private:
    Font* GetFont() const;
    Rectf GetContentArea(const Rectf& rect) const { return padding.Remove(rect); }
    // Null when the control shows no text.
    TextMeshCacheEntry* GetTextMesh(const Rectf& rect, const GUIContent& content) const;
    TextMeshCacheEntry* GetUnwrappedTextMesh(const GUIContent& content) const;

    Rectf GetControlRect(const Rectf& rect) const;
    void DrawBackground(const Rectf& rect, const GUIStyleState& state) const;
    void DrawContent(const Rectf& rect, const GUIContent& content, const GUIStyleState& state) const;
    void DrawTextSelection(const Rectf& rect, const GUIContent& content,
                           const GUITextSelection& selection) const;
};

// The settings of the script class GUI that apply to every control drawn.
struct GUIAppearance {
    ColorRGBAf color = {1, 1, 1, 1};
    ColorRGBAf backgroundColor = {1, 1, 1, 1};
    ColorRGBAf contentColor = {1, 1, 1, 1};
    bool isEnabled = true;
    PPtr<Font> defaultFont;
};
GUIAppearance& GetGUIAppearance();
