#include <utility>

#include "Runtime/Export/Bind.h"
#include "Runtime/Input/iPhoneKeyboard.h"

// The managed keyboard holds a pointer to its request. Once that is destroyed, it reads as closed and empty.
template <>
inline constexpr ManagedRecord kManagedRecord<KeyboardRequest> = ManagedRecord::kHeldByAddress;

static void CreateKeyboard(MonoObject* keyboard, const std::string& text, Platform::KeyboardType type,
                           bool autocorrection, bool multiline, bool secure, bool alert,
                           const std::string& placeholder) {
    KeyboardRequest* request =
        new KeyboardRequest{type, placeholder, autocorrection, multiline, secure, alert};
    GetFirstScriptField<KeyboardRequest*>(keyboard) = request;
    OpenKeyboard(*request, text);
}

// Runs on the finaliser thread, which is safe because nothing else refers to the request.
static void DestroyKeyboard(MonoObject* keyboard) {
    delete std::exchange(GetFirstScriptField<KeyboardRequest*>(keyboard), nullptr);
}

static const InternalCalls s_KeyboardCalls([] {
    Bind<"OrvelEngine.iPhoneKeyboard::.ctor", &CreateKeyboard>();
    BindRelease<"OrvelEngine.iPhoneKeyboard::INTERNAL_CALL_Destroy", &DestroyKeyboard>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "text",
                 [](const KeyboardRequest* request) {
                     return request ? GetKeyboardText(*request) : std::string();
                 },
                 [](const KeyboardRequest* request, const std::string& text) {
                     if (request) SetKeyboardText(*request, text);
                 }>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "active",
                 [](const KeyboardRequest* request) { return request && IsKeyboardActive(); },
                 [](const KeyboardRequest* request, bool active) {
                     if (request) SetKeyboardActive(*request, active);
                 }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_done",
         [](const KeyboardRequest* request) { return request && IsKeyboardDone(); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_isShown",
         [](const KeyboardRequest* request) { return request && IsKeyboardShownBy(*request); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_visible", &IsKeyboardVisible>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_area", &GetKeyboardArea>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "hideInput", &GetKeyboardHideInput, &SetKeyboardHideInput>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "autorotateToPortrait",
                 [] { return GetKeyboardAutorotation(Platform::kPortrait); },
                 [](bool turn) { SetKeyboardAutorotation(Platform::kPortrait, turn); }>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "autorotateToPortraitUpsideDown",
                 [] { return GetKeyboardAutorotation(Platform::kPortraitUpsideDown); },
                 [](bool turn) { SetKeyboardAutorotation(Platform::kPortraitUpsideDown, turn); }>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "autorotateToLandscapeLeft",
                 [] { return GetKeyboardAutorotation(Platform::kLandscapeLeft); },
                 [](bool turn) { SetKeyboardAutorotation(Platform::kLandscapeLeft, turn); }>();
    BindProperty<"OrvelEngine.iPhoneKeyboard", "autorotateToLandscapeRight",
                 [] { return GetKeyboardAutorotation(Platform::kLandscapeRight); },
                 [](bool turn) { SetKeyboardAutorotation(Platform::kLandscapeRight, turn); }>();
});
