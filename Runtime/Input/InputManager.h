#pragma once

#include <array>
#include <bitset>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Input/InputAxis.h"
#include "Runtime/Input/KeyNames.h"
#include "Runtime/Math/Vector2.h"

// The input of the current frame: keys, the mouse that touches stand for, and the axes that the game has set
// up.
class InputManager : public GlobalGameManager {
    ENGINE_CLASS(InputManager, GlobalGameManager, 13)
    ENGINE_FIELDS

    explicit InputManager(ObjectCreationMode mode);

    void CheckConsistency() override { ResetInputState(); }
    void ApplyDefaults() override;

    // Moves the axes, before the scripts' updates.
    void ProcessInput();
    // Forgets what happened in this frame only.
    void EndFrame();
    void ResetInputState();

    // Codes that are no key are never pressed.
    void SetKeyState(int keyCode, bool isDown);
    bool GetKey(int keyCode) const { return Test(m_HeldKeys, keyCode) || Test(m_DownKeys, keyCode); }
    bool GetKeyDown(int keyCode) const { return Test(m_DownKeys, keyCode); }
    bool GetKeyUp(int keyCode) const { return Test(m_UpKeys, keyCode); }
    bool GetMouseButton(int button) const { return GetKey(GetMouseKeyCode(button)); }
    bool GetMouseButtonDown(int button) const { return GetKeyDown(GetMouseKeyCode(button)); }
    bool GetMouseButtonUp(int button) const { return GetKeyUp(GetMouseKeyCode(button)); }
    bool GetAnyKey() const { return m_HeldKeys.any() || m_DownKeys.any(); }
    bool GetAnyKeyDown() const { return m_DownKeys.any(); }

    // Several axes may share a name: the one that is furthest from 0 counts.
    float GetAxis(const std::string& name) const;
    float GetAxisRaw(const std::string& name) const;
    bool GetButton(const std::string& name) const;
    bool GetButtonDown(const std::string& name) const;
    bool GetButtonUp(const std::string& name) const;
    // The phone has no joystick, but the game may ask for one. 0 for those that don't exist.
    float GetJoystickAxis(int joystick, int axis) const;

    // Pixels from the bottom left of the screen; x, y and scroll wheel since the last frame.
    const Vector2f& GetMousePosition() const { return m_MousePosition; }
    const std::array<float, 3>& GetMouseDelta() const { return m_MouseDelta; }
    void SetMousePosition(const Vector2f& position) { m_MousePosition = position; }
    void SetMouseDelta(const Vector2f& delta) { m_MouseDelta = {delta.x, delta.y, 0}; }

    // Typed in this frame.
    const std::string& GetInputString() const { return m_InputString; }

    // Whether a request to quit may go on.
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
