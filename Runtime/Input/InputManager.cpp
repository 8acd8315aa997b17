#include "Runtime/Input/InputManager.h"

#include <cmath>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(InputManager)

InputManager& GetInputManager() {
    return *static_cast<InputManager*>(GetManagerBySlot(kInputManagerSlot));
}

namespace {

InputAxis MakeKeyAxis(const char* name, const char* positive, const char* negative, const char* altPositive,
                      const char* altNegative, float speed, bool snap) {
    InputAxis axis;
    axis.m_Name = name;
    axis.positiveButton = KeyNameToKeyCode(positive);
    axis.negativeButton = KeyNameToKeyCode(negative);
    axis.altPositiveButton = KeyNameToKeyCode(altPositive);
    axis.altNegativeButton = KeyNameToKeyCode(altNegative);
    axis.gravity = speed;
    axis.sensitivity = speed;
    axis.snap = snap;
    return axis;
}

InputAxis MakeButton(const char* name, const char* button, const char* altButton) {
    // Fast enough to reach either end within one frame.
    return MakeKeyAxis(name, button, "", altButton, "", 1000, false);
}

InputAxis MakeMovementAxis(const char* name, InputAxisType type, int32_t axisIndex) {
    InputAxis axis;
    axis.m_Name = name;
    axis.type = type;
    axis.axis = axisIndex;
    axis.dead = 0;
    return axis;
}

InputAxis MakeJoystickAxis(const char* name, int32_t axisIndex, bool invert) {
    InputAxis axis = MakeMovementAxis(name, kJoystickAxis, axisIndex);
    axis.dead = 0.19f;
    axis.sensitivity = 1;
    axis.invert = invert;
    return axis;
}

std::vector<InputAxis> MakeDefaultAxes() {
    return {
        MakeKeyAxis("Horizontal", "right", "left", "d", "a", 3, true),
        MakeKeyAxis("Vertical", "up", "down", "w", "s", 3, true),
        MakeButton("Fire1", "left ctrl", "mouse 0"),
        MakeButton("Fire2", "left alt", "mouse 1"),
        MakeButton("Fire3", "left cmd", "mouse 2"),
        MakeButton("Jump", "space", ""),
        MakeMovementAxis("Mouse X", kMouseMovementAxis, 0),
        MakeMovementAxis("Mouse Y", kMouseMovementAxis, 1),
        MakeMovementAxis("Mouse ScrollWheel", kMouseMovementAxis, 2),
        MakeMovementAxis("Window Shake X", kWindowMovementAxis, 0),
        MakeMovementAxis("Window Shake Y", kWindowMovementAxis, 1),
        MakeJoystickAxis("Horizontal", 0, false),
        MakeJoystickAxis("Vertical", 1, true),
        MakeButton("Fire1", "joystick button 0", ""),
        MakeButton("Fire2", "joystick button 1", ""),
        MakeButton("Fire3", "joystick button 2", ""),
        MakeButton("Jump", "joystick button 3", ""),
    };
}

// Buttons are stored by the names of their keys.
template <class Context>
void TransferButton(Context& transfer, int32_t& keyCode, const char* fieldName, TransferMetaFlags metaFlags) {
    std::string name = KeyCodeToKeyName(keyCode);
    transfer.Transfer(name, fieldName, metaFlags);
    if constexpr (Context::kIsReading) keyCode = KeyNameToKeyCode(name);
}

}  // namespace

InputManager::InputManager(ObjectCreationMode mode) : GlobalGameManager(mode), m_Axes(MakeDefaultAxes()) {}

void InputManager::ApplyDefaults() {
    m_Axes = MakeDefaultAxes();
}

void InputManager::ProcessInput() {
    const float deltaTime = GetTimeManager().GetDeltaTime();
    for (InputAxis& axis : m_Axes) axis.Update(*this, deltaTime);
}

void InputManager::EndFrame() {
    m_DownKeys.reset();
    m_UpKeys.reset();
    m_MouseDelta = {};
    m_InputString.clear();
}

void InputManager::ResetInputState() {
    for (InputAxis& axis : m_Axes) axis.value = axis.rawValue = 0;
    m_HeldKeys.reset();
    m_DownKeys.reset();
    m_UpKeys.reset();
    m_JoystickAxes = {};
    m_MouseDelta = {};
}

void InputManager::SetKeyState(int keyCode, bool isDown) {
    const size_t key = static_cast<size_t>(keyCode);
    if (key >= m_HeldKeys.size()) return;
    if (isDown && !m_HeldKeys[key]) m_DownKeys[key] = true;
    if (!isDown && m_HeldKeys[key]) m_UpKeys[key] = true;
    m_HeldKeys[key] = isDown;
}

template <class Reading>
float InputManager::GetStrongestAxis(const std::string& name, Reading read) const {
    float strongest = 0;
    for (const InputAxis& axis : m_Axes)
        if (axis.m_Name == name && std::abs(read(axis)) > std::abs(strongest)) strongest = read(axis);
    return strongest;
}

float InputManager::GetAxis(const std::string& name) const {
    return GetStrongestAxis(name, [](const InputAxis& axis) { return axis.value; });
}

float InputManager::GetAxisRaw(const std::string& name) const {
    return GetStrongestAxis(name, [](const InputAxis& axis) {
        return axis.type == kKeyOrMouseButtonAxis ? axis.rawValue : axis.value;
    });
}

bool InputManager::GetButton(const std::string& name) const {
    for (const InputAxis& axis : m_Axes)
        if (axis.m_Name == name && axis.AnyButton([this](int key) { return GetKey(key); })) return true;
    return false;
}

bool InputManager::GetButtonDown(const std::string& name) const {
    for (const InputAxis& axis : m_Axes) {
        if (axis.m_Name == name && axis.type == kKeyOrMouseButtonAxis &&
            axis.AnyButton([this](int key) { return GetKeyDown(key); }))
            return true;
    }
    return false;
}

bool InputManager::GetButtonUp(const std::string& name) const {
    for (const InputAxis& axis : m_Axes) {
        if (axis.m_Name == name && axis.type == kKeyOrMouseButtonAxis &&
            axis.AnyButton([this](int key) { return GetKeyUp(key); }))
            return true;
    }
    return false;
}

float InputManager::GetJoystickAxis(int joystick, int axis) const {
    const size_t stick = static_cast<size_t>(joystick);
    const size_t index = static_cast<size_t>(axis);
    return stick < kJoystickCount && index < kAxesPerJoystick ? m_JoystickAxes[stick][index] : 0;
}

template <class Context>
void InputAxis::Transfer(Context& transfer) {
    transfer.SetVersion(3);
    transfer.Transfer(m_Name, "m_Name");
    transfer.Transfer(descriptiveName, "descriptiveName");
    transfer.Transfer(descriptiveNegativeName, "descriptiveNegativeName");
    TransferButton(transfer, negativeButton, "negativeButton", kMetaSetting);
    TransferButton(transfer, positiveButton, "positiveButton", kMetaSetting);
    TransferButton(transfer, altNegativeButton, "altNegativeButton", {});
    TransferButton(transfer, altPositiveButton, "altPositiveButton", {});
    transfer.Transfer(gravity, "gravity", kMetaSetting);
    transfer.Transfer(dead, "dead", kMetaSetting);
    transfer.Transfer(sensitivity, "sensitivity", kMetaSetting);
    transfer.Transfer(snap, "snap");
    transfer.Transfer(invert, "invert");
    transfer.Align();
    transfer.Transfer(type, "type", kMetaSetting);
    transfer.Transfer(axis, "axis");
    transfer.Transfer(joyNum, "joyNum");
}

template <class Context>
void InputManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Axes, "m_Axes", kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(InputManager)
