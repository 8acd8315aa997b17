#pragma once

#include "Runtime/Math/Vector3.h"

class Transform;

// When a listener or source measures its velocity for the Doppler effect.
enum AudioVelocityUpdateMode : int32_t {
    kVelocityAutomatic = 0,  // decided at the first update
    kVelocityFixedStep = 1,  // for what physics moves
    kVelocityFrame = 2,
};

// The position and velocity of a listener or source in OpenAL's space, whose z axis is reversed.
struct SoundMotion {
    // For what was silent or switched off: its movement meanwhile must not cause a Doppler shift.
    void PlaceAt(const Transform& transform);
    // Called once in each frame or fixed step.
    void Update(const Transform& transform);

    Vector3f position = Vector3f::zero;
    Vector3f velocity = Vector3f::zero;
};

inline Vector3f ToOpenAL(const Vector3f& v) {
    return {v.x, v.y, -v.z};
}
