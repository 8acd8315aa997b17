#pragma once

#include <string>

#include "Platform/KeyboardType.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/Math/Rect.h"

class Object;

// What a script's keyboard object asks for.
struct KeyboardRequest {
    Platform::KeyboardType keyboardType = Platform::KeyboardType::Default;
    std::string placeholder;
    bool autocorrection = true;
    bool multiline = false;
    bool secure = false;
    bool alert = false;
};

// The phone has one keyboard. Opening it while it is open closes it first.
void OpenKeyboard(const KeyboardRequest& request, const std::string& text);
// Shows it again with the text it had, or hides it.
void SetKeyboardActive(const KeyboardRequest& request, bool active);
std::string GetKeyboardText(const KeyboardRequest& request);
void SetKeyboardText(const KeyboardRequest& request, const std::string& text);
// For level loading.
void HideKeyboardIfOpen();

bool IsKeyboardActive();
// The player finished, or the keyboard was closed.
bool IsKeyboardDone();
bool IsKeyboardVisible();
// In points of the screen; all zeros while it is hidden.
Rectf GetKeyboardArea();

// Whether games show what is typed themselves.
bool GetKeyboardHideInput();
void SetKeyboardHideInput(bool hide);
// By screen orientation, 1 to 4.
bool GetKeyboardAutorotation(int orientation);
void SetKeyboardAutorotation(int orientation, bool autorotate);

// Calls the continuation of a coroutine when the keyboard is done; `release` gets the user data in any case.
void WaitForKeyboard(DelayedCallback continuation, Object& owner, void* userData, DelayedCallCleanup release);
