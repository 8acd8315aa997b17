#include <utility>

#include "Runtime/Export/Bind.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/GUI/GUIStyle.h"
#include "Runtime/Graphics/Texture2D.h"

// Scripts hold the address of a style's native record in its first field, and pass that address alone.
template <bool kByReference>
struct ScriptCrossing::Parameter<GUIStyle&, kByReference> {
    using Wire = void*;
    static constexpr CrossingType kType = DescribeValue<void*>();
    static GUIStyle& FromScript(Wire wire) {
        if (!wire) RaiseNullReferenceException();
        return *static_cast<GUIStyle*>(wire);
    }
};
template <bool kByReference>
struct ScriptCrossing::Parameter<const GUIStyle&, kByReference> : Parameter<GUIStyle&, kByReference> {};

namespace {
// The first fields of a script's GUIStyleState.
struct ScriptStyleState {
    const ManagedWrapper* background;
    ColorRGBAf textColor;

    operator GUIStyleState() const {
        return {PPtr<Texture2D>::FromInstanceID(background ? background->instanceID : 0), textColor};
    }
};
}  // namespace

template <>
inline constexpr ManagedRecord kManagedRecord<ScriptStyleState> = ManagedRecord::kHeldInline;
template <>
inline constexpr ManagedRecord kManagedRecord<RectOffset> = ManagedRecord::kHeldInline;

static void ApplyToCache(GUIStyle& style, PPtr<Font> font, const ScriptStyleState& normal,
                         const ScriptStyleState& hover, const ScriptStyleState& active,
                         const ScriptStyleState& focused, const ScriptStyleState& onNormal,
                         const ScriptStyleState& onHover, const ScriptStyleState& onActive,
                         const ScriptStyleState& onFocused, const RectOffset& border,
                         const RectOffset& padding, const RectOffset& margin, const RectOffset& overflow,
                         bool wordWrap, int32_t alignment, int32_t clipping, const Vector2f& contentOffset,
                         int32_t imagePosition, float fixedWidth, float fixedHeight) {
    const bool isAnchor = alignment >= kUpperLeft && alignment <= kLowerRight;
    style = {normal,
             hover,
             active,
             focused,
             onNormal,
             onHover,
             onActive,
             onFocused,
             border,
             margin,
             padding,
             overflow,
             font,
             isAnchor ? static_cast<TextAnchor>(alignment) : kUpperLeft,
             wordWrap,
             clipping != 0,
             static_cast<ImagePosition>(imagePosition),
             contentOffset,
             fixedWidth,
             fixedHeight};
}

static const InternalCalls s_GUIStyleCalls([] {
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Init",
         [](MonoObject* style) { GetFirstScriptField<GUIStyle*>(style) = new GUIStyle; }>();
    BindRelease<"OrvelEngine.GUIStyle::INTERNAL_CALL_Cleanup", [](MonoObject* style) {
        delete std::exchange(GetFirstScriptField<GUIStyle*>(style), nullptr);
    }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_ApplyToCache", &ApplyToCache>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_SetDefaultFont",
         [](PPtr<Font> font) { GetGUIAppearance().defaultFont = font; }>();

    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_Draw",
         [](const GUIStyle& style, const Rectf& rect, std::u16string_view text, Texture* image, bool isHover,
            bool isActive, bool isOn, bool hasKeyboardFocus) {
             style.Draw(rect, {text, image}, {isHover, isActive, isOn, hasKeyboardFocus});
         }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_DrawWithTextSelection",
         [](const GUIStyle& style, const Rectf& rect, std::u16string_view text, Texture* image, bool isHover,
            bool isActive, bool isOn, bool hasKeyboardFocus, int32_t first, int32_t last,
            const ColorRGBAf& cursorColor, const ColorRGBAf& selectionColor) {
             style.DrawWithTextSelection(rect, {text, image}, {isHover, isActive, isOn, hasKeyboardFocus},
                                         {first, last, cursorColor, selectionColor});
         }>();

    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_CalcSize",
         [](const GUIStyle& style, std::u16string_view text, Texture* image, Vector2f& size) {
             size = style.CalcSize({text, image});
         }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_CalcHeight",
         [](const GUIStyle& style, std::u16string_view text, Texture* image, float width) {
             return style.CalcHeight({text, image}, width);
         }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_CalcMinMaxWidth",
         [](const GUIStyle& style, std::u16string_view text, Texture* image, float& minWidth,
            float& maxWidth) {
             style.CalcMinMaxWidth({text, image}, minWidth, maxWidth);
         }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_GetLineHeight", &GUIStyle::GetLineHeight>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_GetCursorStringIndex",
         [](const GUIStyle& style, const Rectf& rect, std::u16string_view text, Texture* image,
            const Vector2f& point) {
             return style.GetCursorStringIndex(rect, {text, image}, point);
         }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_GetCursorPixelPosition",
         [](const GUIStyle& style, const Rectf& rect, std::u16string_view text, Texture* image, int32_t index,
            Vector2f& position) {
             position = style.GetCursorPixelPosition(rect, {text, image}, index);
         }>();
    Bind<"OrvelEngine.GUIStyle::INTERNAL_CALL_Internal_GetCursorFlashOffset",
         [] { return GetGUIState().GetCursorFlashTime(); }>();
    // Seconds.
    Bind<"OrvelEngine.GUISettings::INTERNAL_CALL_Internal_GetCursorFlashSpeed", [] { return 1.0f; }>();
});
