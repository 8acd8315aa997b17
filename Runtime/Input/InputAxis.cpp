#include "Runtime/Input/InputAxis.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Input/InputManager.h"

void InputAxis::Update(const InputManager& input, float deltaTime) {
    // `value` is stored with the inversion applied.
    if (invert) value = -value;
    switch (type) {
        case kKeyOrMouseButtonAxis:
            // While game time runs backwards the axis rests, as in a pause.
            UpdateFromKeys(input, std::max(deltaTime, 0.0f));
            break;
        case kMouseMovementAxis:
            rawValue = input.GetMouseDelta()[axis == 0 || axis == 1 ? axis : 2];
            value = rawValue * sensitivity;
            break;
        case kJoystickAxis:
            UpdateFromJoystick(input);
            break;
        case kWindowMovementAxis:
            // The phone's window never moves.
            rawValue = 0;
            value = 0;
            break;
        default:
            break;
    }
    if (!invert) return;
    value = -value;
    rawValue = -rawValue;
}

void InputAxis::UpdateFromKeys(const InputManager& input, float deltaTime) {
    const bool positive = input.GetKey(positiveButton) || input.GetKey(altPositiveButton);
    const bool negative = input.GetKey(negativeButton) || input.GetKey(altNegativeButton);
    rawValue = 0;
    if (positive && negative) return;
    if (!positive && !negative) {
        const float fall = deltaTime * gravity;
        value = value > 0 ? std::max(value - fall, 0.0f) : std::min(value + fall, 0.0f);
        return;
    }

    const float direction = positive ? 1 : -1;
    rawValue = direction;
    float towards = value * direction;
    if (snap && towards < 0) {
        towards = 0;
    } else {
        towards += deltaTime * sensitivity;
        if (towards < 0) towards += deltaTime * gravity;
    }
    value = std::min(towards, 1.0f) * direction;
}

void InputAxis::UpdateFromJoystick(const InputManager& input) {
    rawValue = input.GetJoystickAxis(joyNum, axis);
    const float scaled = rawValue * sensitivity;
    const float size = std::abs(scaled);
    if (size > 1) {
        value = std::copysign(1.0f, scaled);
    } else {
        value = size < dead ? 0 : std::copysign((size - dead) / (1 - dead), scaled);
    }
}
