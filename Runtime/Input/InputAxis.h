#pragma once

#include <cstdint>
#include <string>

class InputManager;

enum InputAxisType : int32_t {
    kKeyOrMouseButtonAxis = 0,
    kMouseMovementAxis = 1,
    kJoystickAxis = 2,
    kWindowMovementAxis = 3,
};

// A named input axis: turns keys, the mouse or a joystick into a smoothed value between -1 and 1.
class InputAxis {
 public:
    static constexpr const char* kTypeName = "InputAxis";
    template <class Context>
    void Transfer(Context& transfer);

    void Update(const InputManager& input, float deltaTime);

    template <class Predicate>
    bool AnyButton(Predicate isPressed) const {
        return isPressed(positiveButton) || isPressed(negativeButton) || isPressed(altPositiveButton) ||
               isPressed(altNegativeButton);
    }

    std::string m_Name;
    std::string descriptiveName;
    std::string descriptiveNegativeName;
    // Key codes; data files hold the keys' names.
    int32_t positiveButton = 0;
    int32_t negativeButton = 0;
    int32_t altPositiveButton = 0;
    int32_t altNegativeButton = 0;
    int32_t joyNum = 0;
    InputAxisType type = kKeyOrMouseButtonAxis;
    float value = 0;
    float rawValue = 0;
    int32_t axis = 0;
    float gravity = 0;  // units per second at which a key axis returns to 0
    float dead = 0.001f;
    float sensitivity = 0.1f;  // units per second for a key axis, a scale factor otherwise
    bool snap = false;         // the opposite key starts from 0
    bool invert = false;

 private:
    void UpdateFromKeys(const InputManager& input, float deltaTime);
    void UpdateFromJoystick(const InputManager& input);
};
