#pragma once

#include <array>
#include <bitset>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Input/InputAxis.h"
#include "Runtime/Input/KeyNames.h"
#include "Runtime/Math/Vector2.h"

// The current frame's input: keys, the emulated mouse and the game's axes.
class InputManager : public GlobalGameManager {
    ENGINE_CLASS(InputManager, GlobalGameManager, 13)
    ENGINE_FIELDS

    explicit InputManager(ObjectCreationMode mode);

    void CheckConsistency() override { ResetInputState(); }
    void ApplyDefaults() override;

    // Updates the axes. Call before the scripts' updates.
    void ProcessInput();
    // Clears the per-frame state: key transitions, mouse delta and typed text.
    void EndFrame();
    void ResetInputState();

    // Invalid key codes are ignored, and read as not pressed.
    void SetKeyState(int keyCode, bool isDown);
    bool GetKey(int keyCode) const { return Test(m_HeldKeys, keyCode) || Test(m_DownKeys, keyCode); }
    bool GetKeyDown(int keyCode) const { return Test(m_DownKeys, keyCode); }
    bool GetKeyUp(int keyCode) const { return Test(m_UpKeys, keyCode); }
    bool GetMouseButton(int button) const { return GetKey(GetMouseKeyCode(button)); }
    bool GetMouseButtonDown(int button) const { return GetKeyDown(GetMouseKeyCode(button)); }
    bool GetMouseButtonUp(int button) const { return GetKeyUp(GetMouseKeyCode(button)); }
    bool GetAnyKey() const { return m_HeldKeys.any() || m_DownKeys.any(); }
    bool GetAnyKeyDown() const { return m_DownKeys.any(); }

    // If several axes share the name, the value with the largest magnitude wins.
    float GetAxis(const std::string& name) const;
    float GetAxisRaw(const std::string& name) const;
    bool GetButton(const std::string& name) const;
    bool GetButtonDown(const std::string& name) const;
    bool GetButtonUp(const std::string& name) const;
    // The phone has no joystick, but games may query one. Returns 0 for indices out of range.
    float GetJoystickAxis(int joystick, int axis) const;

    // The position is in pixels from the bottom left. The delta holds x, y and the scroll wheel.
    const Vector2f& GetMousePosition() const { return m_MousePosition; }
    const std::array<float, 3>& GetMouseDelta() const { return m_MouseDelta; }
    void SetMousePosition(const Vector2f& position) { m_MousePosition = position; }
    void SetMouseDelta(const Vector2f& delta) { m_MouseDelta = {delta.x, delta.y, 0}; }

    // The text typed in this frame.
    const std::string& GetInputString() const { return m_InputString; }

    // Cleared by a script to cancel quitting.
    bool ShouldQuit() const { return m_ShouldQuit; }
    void SetShouldQuit(bool quit) { m_ShouldQuit = quit; }

 private:
    using KeySet = std::bitset<kKeyCodeCount>;
    static constexpr size_t kJoystickCount = 10;
    static constexpr size_t kAxesPerJoystick = 20;

    static bool Test(const KeySet& keys, int keyCode) {
        return static_cast<size_t>(keyCode) < keys.size() && keys[static_cast<size_t>(keyCode)];
    }
    static int GetMouseKeyCode(int button) {
        return button >= 0 && button < kMouseButtonCount ? kMouseButton0 + button : 0;
    }
    template <class Reading>
    float GetStrongestAxis(const std::string& name, Reading read) const;

    std::vector<InputAxis> m_Axes;
    KeySet m_HeldKeys;
    KeySet m_DownKeys;
    KeySet m_UpKeys;
    std::array<float, 3> m_MouseDelta = {};
    Vector2f m_MousePosition;
    std::array<std::array<float, kAxesPerJoystick>, kJoystickCount> m_JoystickAxes = {};
    std::string m_InputString;
    bool m_ShouldQuit = false;
};

InputManager& GetInputManager();
