#pragma once

#include "Runtime/Math/Vector3.h"

class Transform;

// When a listener or source measures its speed, which changes the pitch of what is heard.
enum AudioVelocityUpdateMode : int32_t {
    kVelocityAutomatic = 0,  // decided at the first update
    kVelocityFixedStep = 1,  // for what physics moves
    kVelocityFrame = 2,
};

// Place and velocity of a listener or source in OpenAL's world, whose z axis points the other way.
struct SoundMotion {
    void PlaceAt(const Transform& transform);
    // Once in each frame or fixed step.
    void Update(const Transform& transform);

    Vector3f position = Vector3f::zero;
    Vector3f velocity = Vector3f::zero;
};

inline Vector3f ToOpenAL(const Vector3f& v) {
    return {v.x, v.y, -v.z};
}
