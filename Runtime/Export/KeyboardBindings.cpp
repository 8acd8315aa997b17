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
    Bind<"OrvelEngine.iPhoneKeyboard::INTERNAL_CALL_Destroy", &DestroyKeyboard>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_text", [](const KeyboardRequest* request) {
        return request ? GetKeyboardText(*request) : std::string();
    }>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_text", [](const KeyboardRequest* request, const std::string& text) {
        if (request) SetKeyboardText(*request, text);
    }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_active",
         [](const KeyboardRequest* request) { return request && IsKeyboardActive(); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_active", [](const KeyboardRequest* request, bool active) {
        if (request) SetKeyboardActive(*request, active);
    }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_done",
         [](const KeyboardRequest* request) { return request && IsKeyboardDone(); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_visible", &IsKeyboardVisible>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_area", &GetKeyboardArea>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_hideInput", &GetKeyboardHideInput>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_hideInput", &SetKeyboardHideInput>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_autorotateToPortrait",
         [] { return GetKeyboardAutorotation(Platform::kPortrait); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_autorotateToPortrait",
         [](bool turn) { SetKeyboardAutorotation(Platform::kPortrait, turn); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_autorotateToPortraitUpsideDown",
         [] { return GetKeyboardAutorotation(Platform::kPortraitUpsideDown); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_autorotateToPortraitUpsideDown",
         [](bool turn) { SetKeyboardAutorotation(Platform::kPortraitUpsideDown, turn); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_autorotateToLandscapeLeft",
         [] { return GetKeyboardAutorotation(Platform::kLandscapeLeft); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_autorotateToLandscapeLeft",
         [](bool turn) { SetKeyboardAutorotation(Platform::kLandscapeLeft, turn); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::get_autorotateToLandscapeRight",
         [] { return GetKeyboardAutorotation(Platform::kLandscapeRight); }>();
    Bind<"OrvelEngine.iPhoneKeyboard::set_autorotateToLandscapeRight",
         [](bool turn) { SetKeyboardAutorotation(Platform::kLandscapeRight, turn); }>();
});
