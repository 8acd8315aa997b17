#pragma once

#include "Runtime/Math/Vector3.h"

// The points p with normal * p + distance = 0; the side the normal points to is the inside.
struct Plane {
    Vector3f normal;
    float distance = 0;

    // Negative outside. It is a true distance only if the normal has unit length.
    constexpr float GetDistanceToPoint(const Vector3f& p) const { return Dot(normal, p) + distance; }

    void Normalize() {
        const float length = Magnitude(normal);
        normal /= length;
        distance /= length;
    }
};
