#pragma once

#include <algorithm>
#include <cmath>

#include "Runtime/Dynamics/Kit/Shape.h"

// Round shapes are never smaller than this, whatever their scale.
constexpr float kMinColliderSize = 0.00001f;

// The scale's y applies to the height, the greater of x and z to the radius.
inline PhysicsKit::CapsuleGeometry ScaleCapsule(float radius, float height, const Vector3f& scale) {
    const float wholeHeight = std::max(std::abs(height * scale.y), kMinColliderSize);
    const float scaledRadius = radius * std::max(std::abs(scale.x), std::abs(scale.z));
    return {std::max(scaledRadius, kMinColliderSize),
            std::max(wholeHeight - 2 * scaledRadius, kMinColliderSize)};
}
