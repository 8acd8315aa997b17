#include <algorithm>
#include <cmath>
#include <optional>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/GUI/DrawGUITexture.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/GUI/GUIClip.h"
#include "Runtime/GUI/GUIMaterials.h"
#include "Runtime/GUI/GUIStyle.h"
#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Shaders/Material.h"

static const FastPropertyName kColor("_Color");
static const FastPropertyName kMainTex("_MainTex");

// How far drawing on whole pixels may move an edge.
constexpr float kRounding = 1;

// Disabled controls are half transparent.
static ColorRGBAf GetTintedColor(const ColorRGBAf& color, const ColorRGBAf& tint) {
    const GUIAppearance& appearance = GetGUIAppearance();
    ColorRGBAf tinted = color * appearance.color * tint;
    if (!appearance.isEnabled) tinted.a /= 2;
    return tinted;
}

// Most of a long scroll view. The margin is for what reaches beyond the rectangle.
static bool IsOutOfSight(const Rectf& rect, float margin) {
    const Rectf& visible = GetGUIClipRect();
    return rect.x - margin >= visible.x + visible.width || rect.x + rect.width + margin <= visible.x ||
           rect.y - margin >= visible.y + visible.height || rect.y + rect.height + margin <= visible.y;
}

static void DrawImage(const Rectf& rect, Texture* image, const RectOffset& border, const ColorRGBAf& color) {
    if (IsOutOfSight(rect, kRounding)) return;
    DrawGUITexture(rect, image, {0, 0, 1, 1}, border, ColorRGBA32::FromColorRGBAf(color),
                   &GetGUITextureMaterial());
}

static void DrawText(const Rectf& rect, TextMeshCacheEntry& text, const ColorRGBAf& color) {
    const Font* font = text.GetFont();
    if (!font || IsOutOfSight(rect, text.GetLineHeight())) return;
    Material& material = GetGUITextMaterial();
    material.GetProperties().SetVector(kColor, color.r, color.g, color.b, color.a);
    material.GetProperties().SetTexture(kMainTex, font->GetTexture());

    const Vector2f position = text.GetTextPosition(rect);
    Matrix4x4f world;
    world.SetTranslate({position.x, position.y, 0});
    gGfxDevice->SetPolygonOffsetBias(0, 0);
    gGfxDevice->PushWorldMatrix();
    gGfxDevice->SetWorldMatrix(world);
    for (int32_t pass = 0; pass < material.GetPassCount(); ++pass)
        if (material.SetPass(pass)) text.Draw();
    gGfxDevice->PopWorldMatrix();
}

Rectf GUIStyle::GetControlRect(const Rectf& rect) const {
    return {std::round(rect.x), std::round(rect.y), std::round(fixedWidth != 0 ? fixedWidth : rect.width),
            std::round(fixedHeight != 0 ? fixedHeight : rect.height)};
}

void GUIStyle::Draw(const Rectf& rect, const GUIContent& content, const GUIControlState& control) const {
    const Rectf controlRect = GetControlRect(rect);
    const GUIStyleState& state = GetState(control);
    DrawBackground(controlRect, state);
    DrawContent(controlRect, content, state);
}

void GUIStyle::DrawWithTextSelection(const Rectf& rect, const GUIContent& content,
                                     const GUIControlState& control,
                                     const GUITextSelection& selection) const {
    const Rectf controlRect = GetControlRect(rect);
    const GUIStyleState& state = GetState(control);
    DrawBackground(controlRect, state);
    if (control.hasKeyboardFocus) DrawTextSelection(controlRect, content, selection);
    DrawContent(controlRect, content, state);
}

void GUIStyle::DrawBackground(const Rectf& rect, const GUIStyleState& state) const {
    Texture2D* background = state.background;
    if (!background) return;
    DrawImage(overflow.Add(rect), background, border,
              GetTintedColor({1, 1, 1, 1}, GetGUIAppearance().backgroundColor));
}

void GUIStyle::DrawContent(const Rectf& rect, const GUIContent& content, const GUIStyleState& state) const {
    const Rectf area = GetContentArea(rect);
    const Rectf clippedArea = {area.x + contentOffset.x, area.y + contentOffset.y, area.width, area.height};
    // Content that is not clipped fits into the area. Letters reach beyond it by less than a line's height.
    if (clipping && IsOutOfSight(clippedArea, area.height + kRounding)) return;
    TextMeshCacheEntry* const text = content.text.empty() ? nullptr : GetTextMesh(rect, content);
    const Vector2f textSize = GetTextSize(text);
    Vector2f room = {area.width, area.height};
    if (imagePosition == kImageLeft) room.x -= textSize.x;
    if (imagePosition == kImageAbove) room.y -= textSize.y;
    const Vector2f imageSize = imagePosition == kTextOnly ? Vector2f{} : FitImage(content.image, room);
    const Vector2f size = CombineSizes(imagePosition, textSize, imageSize);

    const Vector2f fractions = GetAnchorFractions(alignment);
    const Vector2f corner = {std::round(area.x + fractions.x * (area.width - size.x) + contentOffset.x),
                             std::round(area.y + fractions.y * (area.height - size.y) + contentOffset.y)};
    Vector2f imageCorner = corner, textCorner = corner;
    if (imagePosition == kImageLeft) {
        imageCorner.y += (size.y - imageSize.y) / 2;
        textCorner = {corner.x + imageSize.x, corner.y + (size.y - textSize.y) / 2};
    } else {
        imageCorner.x = std::round(corner.x + (size.x - imageSize.x) / 2);
        textCorner = {std::round(corner.x + (size.x - textSize.x) / 2) - 1, corner.y};
        if (imagePosition == kImageAbove) textCorner.y += imageSize.y;
    }

    std::optional<GUIClipRectScope> clip;
    if (clipping && (size.x > area.width || size.y > area.height)) clip.emplace(clippedArea);
    const ColorRGBAf& contentColor = GetGUIAppearance().contentColor;
    if (textSize.x > 0)
        DrawText({textCorner.x, textCorner.y, textSize.x, textSize.y}, *text,
                 GetTintedColor(state.textColor, contentColor));
    if (imageSize.x > 0)
        DrawImage({imageCorner.x, imageCorner.y, imageSize.x, imageSize.y}, content.image, {},
                  GetTintedColor({1, 1, 1, 1}, contentColor));
}

static void FillRect(const Rectf& rect, const ColorRGBAf& color) {
    DrawGUITexture(rect, GetWhiteTexture(), ColorRGBA32::FromColorRGBAf(color * GetGUIAppearance().color),
                   &GetGUITextureMaterial());
}

void GUIStyle::DrawTextSelection(const Rectf& rect, const GUIContent& content,
                                 const GUITextSelection& selection) const {
    if (!GetGUIAppearance().isEnabled) return;
    Rectf area = GetContentArea(rect);
    area.x += contentOffset.x;
    area.y += contentOffset.y;
    std::optional<GUIClipRectScope> clip;
    if (clipping) clip.emplace(area);

    const float lineHeight = GetLineHeight();
    const auto [first, last] = std::minmax(selection.first, selection.last);
    const Vector2f start = GetCursorPixelPosition(rect, content, first);
    if (first == last) {
        FillRect({start.x, start.y, 1, lineHeight}, selection.cursorColor);
        return;
    }
    const Vector2f end = GetCursorPixelPosition(rect, content, last);
    const ColorRGBAf& color = selection.selectionColor;
    if (start.y == end.y) {
        FillRect({start.x, start.y, end.x - start.x + 1, lineHeight}, color);
        return;
    }
    // The rest of the first line, all lines between, and the beginning of the last.
    const float secondLine = start.y + lineHeight;
    FillRect({start.x, start.y, area.x + area.width - start.x, lineHeight}, color);
    FillRect({area.x, secondLine, area.width, end.y - secondLine}, color);
    if (end.x != area.x) FillRect({area.x, end.y, end.x - area.x + 1, lineHeight}, color);
}
