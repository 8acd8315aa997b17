#pragma once

#include <memory>
#include <string>

#include "Platform/KeyboardType.h"
#include "Platform/Orientation.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/Math/Rect.h"

class Object;

// The settings of a script's keyboard object.
struct KeyboardRequest {
    Platform::KeyboardType keyboardType = Platform::KeyboardType::kDefault;
    std::string placeholder;
    bool autocorrection = true;
    bool multiline = false;
    bool secure = false;
    bool alert = false;
    // What is typed. The keyboard shares it, since scripts may drop the request while the keyboard is open.
    std::shared_ptr<std::string> text = std::make_shared<std::string>();
};

// There is only one keyboard; if it is open, it serves the new request from now on, and the previous one
// keeps its text.
void OpenKeyboard(const KeyboardRequest& request, const std::string& text);
// Shows the keyboard again with the text of the request, or hides it.
void SetKeyboardActive(const KeyboardRequest& request, bool active);
std::string GetKeyboardText(const KeyboardRequest& request);
void SetKeyboardText(const KeyboardRequest& request, const std::string& text);
// Called before a level is replaced.
void HideKeyboardIfOpen();

bool IsKeyboardActive();
bool IsKeyboardShownBy(const KeyboardRequest& request);
// True once the user has finished or the keyboard was closed.
bool IsKeyboardDone();
bool IsKeyboardVisible();
// In screen points; all zeros while the keyboard is hidden.
Rectf GetKeyboardArea();

// Hides the input strip, for games that draw the text themselves.
bool GetKeyboardHideInput();
void SetKeyboardHideInput(bool hide);
bool GetKeyboardAutorotation(Platform::Orientation orientation);
void SetKeyboardAutorotation(Platform::Orientation orientation, bool autorotate);

// Calls back when the keyboard has closed, if the owner still exists.
void WaitForKeyboard(Object& owner, DelayedCallback continuation);
