#include "Runtime/Input/iPhoneKeyboard.h"

#include <array>
#include <utility>

#include "Platform/Keyboard.h"

using Platform::KeyboardType;
using Platform::MainKeyboard;

// The layout of the input strip, in points.
constexpr float kToolbarHeight = 48;
constexpr float kTextViewHeight = 100;
constexpr float kTextFieldHeight = 30;
// The width that the margins and the Done button take from the text field.
constexpr float kTextFieldMargins = 36 + 50;

namespace {

struct KeyboardState {
    // Both belong to the request that showed the keyboard last.
    std::shared_ptr<std::string> text = std::make_shared<std::string>();
    bool multiline = false;
    bool active = false;
    bool done = false;
    bool visible = false;
    Rectf area;

    bool hideInput = false;
    bool isInputHidden = false;
    // Indexed by screen orientation; entry 0 stands for all other values.
    std::array<bool, 5> autorotation = {true, true, true, true, true};
};

KeyboardState s_Keyboard;

// Number pads have no Return key, so their strip and its Done button must stay visible.
bool CanHideInput(KeyboardType type) {
    return type != KeyboardType::kNumberPad && type != KeyboardType::kPhonePad &&
           type != KeyboardType::kNamePhonePad;
}

void Hide() {
    s_Keyboard.area = {};
    s_Keyboard.active = false;
    s_Keyboard.visible = false;
    s_Keyboard.done = true;
    MainKeyboard().Close();
}

void HandleShown(const Platform::Rect& frame) {
    s_Keyboard.area = {frame.x, frame.y, frame.width, frame.height};
    s_Keyboard.visible = true;
    const Platform::Rect toolbar = {0, frame.y - kToolbarHeight, frame.width, kToolbarHeight};
    const Platform::Rect text =
        s_Keyboard.multiline ? Platform::Rect{0, toolbar.y - kTextViewHeight, frame.width, kTextViewHeight}
                             : Platform::Rect{0, toolbar.y + (kToolbarHeight - kTextFieldHeight) / 2,
                                              frame.width - kTextFieldMargins, kTextFieldHeight};
    MainKeyboard().PlaceStrip(toolbar, text);
    MainKeyboard().SetStripHidden(s_Keyboard.isInputHidden);
}

void KeepText() {
    *s_Keyboard.text = MainKeyboard().GetText(s_Keyboard.multiline);
}

void HandleDone() {
    KeepText();
    Hide();
}

bool WasShownLastBy(const KeyboardRequest& request) {
    return s_Keyboard.text == request.text;
}

void Show(const KeyboardRequest& request) {
    s_Keyboard.text = request.text;
    s_Keyboard.multiline = request.multiline;
    s_Keyboard.isInputHidden =
        s_Keyboard.hideInput && !request.multiline && CanHideInput(request.keyboardType);
    s_Keyboard.done = false;
    s_Keyboard.active = true;
    MainKeyboard().onShown = HandleShown;
    MainKeyboard().onDone = HandleDone;
    MainKeyboard().Open(
        {request.keyboardType, request.placeholder, request.multiline, request.secure, request.alert},
        *request.text);
}

}  // namespace

void OpenKeyboard(const KeyboardRequest& request, const std::string& text) {
    KeepText();
    *request.text = text;
    Show(request);
}

void SetKeyboardActive(const KeyboardRequest& request, bool active) {
    if (active) {
        KeepText();
        Show(request);
    } else {
        Hide();
    }
}

std::string GetKeyboardText(const KeyboardRequest& request) {
    if (WasShownLastBy(request)) KeepText();
    return *request.text;
}

void SetKeyboardText(const KeyboardRequest& request, const std::string& text) {
    *request.text = text;
    if (WasShownLastBy(request)) MainKeyboard().SetText(request.multiline, text);
}

void HideKeyboardIfOpen() {
    if (s_Keyboard.active) Hide();
}

bool IsKeyboardActive() {
    return s_Keyboard.active;
}
bool IsKeyboardShownBy(const KeyboardRequest& request) {
    return s_Keyboard.active && WasShownLastBy(request);
}
bool IsKeyboardDone() {
    return s_Keyboard.done;
}
bool IsKeyboardVisible() {
    return s_Keyboard.visible;
}
Rectf GetKeyboardArea() {
    return s_Keyboard.area;
}

bool GetKeyboardHideInput() {
    return s_Keyboard.hideInput;
}
void SetKeyboardHideInput(bool hide) {
    s_Keyboard.hideInput = hide;
}

static size_t GetAutorotationIndex(Platform::Orientation orientation) {
    return Platform::IsScreenOrientation(orientation) ? static_cast<size_t>(orientation) : 0;
}
bool GetKeyboardAutorotation(Platform::Orientation orientation) {
    return s_Keyboard.autorotation[GetAutorotationIndex(orientation)];
}
void SetKeyboardAutorotation(Platform::Orientation orientation, bool autorotate) {
    s_Keyboard.autorotation[GetAutorotationIndex(orientation)] = autorotate;
}

namespace {

struct KeyboardWait {
    void operator()(Object& owner) const {
        if (s_Keyboard.active) return;
        continuation(owner);
        GetDelayedCallManager().CancelCalls<KeyboardWait>(
            owner, [this](const KeyboardWait& wait) { return &wait == this; });
    }

    DelayedCallback continuation;
};

}  // namespace

void WaitForKeyboard(Object& owner, DelayedCallback continuation) {
    // Due again at every pass, once a frame.
    constexpr float kEveryPass = -1;
    GetDelayedCallManager().ScheduleCall(owner, kDelayedCallUpdate | kDelayedCallNotBeforeNextFrame, 0,
                                         KeyboardWait{std::move(continuation)}, kEveryPass);
}
