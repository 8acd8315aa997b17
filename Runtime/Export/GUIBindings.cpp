#include "Runtime/Export/Bind.h"
#include "Runtime/GUI/GUIClip.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/GUI/GUIStyle.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/Report.h"

// The state of the immediate-mode GUI, its events and its clip stack.

template <>
inline constexpr ManagedRecord kManagedRecord<Event> = ManagedRecord::kHeldInline;

static const InternalCalls s_EventCalls([] {
    Bind<"OrvelEngine.Event::INTERNAL_CALL_CopyInternal",
         [](const Event& source, Event& destination) { destination = source; }>();
    Bind<"OrvelEngine.Event::INTERNAL_CALL_ConvertCStringToString",
         [](void* text) { return CreateScriptString(static_cast<const char*>(text)); }>();
});

static const InternalCalls s_GUIClipCalls([] {
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_Begin", &GUIClip::Begin>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_End", &GUIClip::End>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_EndThroughException", &GUIClip::EndThroughException>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_Push", &GUIClip::Push>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_Pop", &GUIClip::Pop>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_Reapply", &GUIClip::Reapply>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_GetMatrix", &GUIClip::GetMatrix>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_SetMatrix", &GUIClip::SetMatrix>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_Clip", &GUIClip::Clip>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_Unclip", &GUIClip::Unclip>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_ClipRect", &GUIClip::ClipRect>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_UnclipRect", &GUIClip::UnclipRect>();
    Bind<"OrvelEngine.GUIClip::get_visibleRect", &GUIClip::GetVisibleRect>();
    BindProperty<"OrvelEngine.GUIClip", "enabled", &GUIClip::GetEnabled, &GUIClip::SetEnabled>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_SetGUIClipRect", &SetGUIClipRect>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_SetAbsoluteGUIScroll", &GUIClip::SetAbsoluteGUIScroll>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_SetAbsoluteMousePosition", &GUIClip::SetAbsoluteMousePosition>();
    Bind<"OrvelEngine.GUIClip::INTERNAL_CALL_GetAbsoluteMousePosition", &GUIClip::GetAbsoluteMousePosition>();
});

// For both accessors of a field of GUIState: BindState<"...::get_depth", "...::set_depth", &GUIState::depth>.
template <ManagedName kGetter, ManagedName kSetter, auto kField>
static void BindState() {
    using Value = std::remove_reference_t<decltype(GetGUIState().*kField)>;
    Bind<kGetter, []() -> Value { return GetGUIState().*kField; }>();
    Bind<kSetter, [](const Value& value) { GetGUIState().*kField = value; }>();
}

static MonoBehaviour* LoadSkin(int32_t index, MonoClass*) {
    if (index == 0) {
        // Scripts keep the skin, and ask again only after it was destroyed.
        RestoreBuiltinResources();
        return GetBuiltinResource<MonoBehaviour>("GameSkin/GameSkin.guiskin");
    }
    ReportError("Asked for builtin editor skin in a player - This should NEVER happen");
    return nullptr;
}

static const InternalCalls s_GUICalls([] {
    Bind<"OrvelEngine.GUI::INTERNAL_CALL_Internal_UpdateColors",
         [](const ColorRGBAf& color, const ColorRGBAf& backgroundColor, const ColorRGBAf& contentColor) {
             GUIAppearance& appearance = GetGUIAppearance();
             appearance.color = color;
             appearance.backgroundColor = backgroundColor;
             appearance.contentColor = contentColor;
         }>();
    Bind<"OrvelEngine.GUI::INTERNAL_CALL_Internal_SetEnabled",
         [](bool isEnabled) { GetGUIAppearance().isEnabled = isEnabled; }>();
    BindState<"OrvelEngine.GUI::get_depth", "OrvelEngine.GUI::set_depth", &GUIState::depth>();
});

static const InternalCalls s_GUIUtilityCalls([] {
    BindState<"OrvelEngine.GUIUtility::get_systemCopyBuffer", "OrvelEngine.GUIUtility::set_systemCopyBuffer",
              &GUIState::copyBuffer>();
    BindState<"OrvelEngine.GUIUtility::INTERNAL_CALL_GetMouseUsed",
              "OrvelEngine.GUIUtility::INTERNAL_CALL_SetMouseUsed", &GUIState::isMouseUsed>();
    BindState<"OrvelEngine.GUIUtility::INTERNAL_CALL_GetKeyboardDirection",
              "OrvelEngine.GUIUtility::INTERNAL_CALL_SetKeyboardDirection", &GUIState::keyboardDirection>();
    Bind<"OrvelEngine.GUIUtility::INTERNAL_CALL_SetHasKeyboardControl",
         [](bool) { GetGUIState().hasKeyboardControl = true; }>();
    Bind<"OrvelEngine.GUIUtility::INTERNAL_CALL_CurrentScriptHasKeyboardFocus",
         [] { return GetGUIState().HasCurrentScriptKeyboardFocus(); }>();
    Bind<"OrvelEngine.GUIUtility::INTERNAL_CALL_SetKeyboardScriptInstanceID",
         [](InstanceID script) { GetGUIState().keyboardFocusScript = script; }>();
    // The engine has no use for this value.
    Bind<"OrvelEngine.GUIUtility::INTERNAL_CALL_SetDidGUIWindowsEatLastEvent", [](bool) {}>();
    Bind<"OrvelEngine.GUIUtility::INTERNAL_CALL_Internal_LoadSkin", &LoadSkin>();
});

// Players have no scene view in which gizmos would be seen.
static const InternalCalls s_GizmosCalls([] {
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawLine", [](const Vector3f&, const Vector3f&) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawWireSphere", [](const Vector3f&, float) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawSphere", [](const Vector3f&, float) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawWireCube", [](const Vector3f&, const Vector3f&) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawCube", [](const Vector3f&, const Vector3f&) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawIcon", [](const Vector3f&, MonoString*) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawGUITexture",
         [](const Rectf&, Texture*, int32_t, int32_t, int32_t, int32_t, Material*) {}>();
    Bind<"OrvelEngine.Gizmos::INTERNAL_CALL_DrawFrustum",
         [](const Vector3f&, float, float, float, float) {}>();
    BindProperty<"OrvelEngine.Gizmos", "color",
                 [] {
                     return ColorRGBAf{1, 1, 1, 1};
                 },
                 [](const ColorRGBAf&) {}>();
    BindProperty<"OrvelEngine.Gizmos", "matrix", [] { return Matrix4x4f::identity; },
                 [](const Matrix4x4f&) {}>();
});
