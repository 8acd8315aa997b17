#pragma once

#include <cstdint>

#include "Runtime/Math/Vector3.h"

// A small generator whose whole state is one word: the same state gives the same sequence everywhere.
struct Rand {
    uint32_t state = 0;

    // 0 to 32767.
    constexpr uint32_t Get() {
        state = state * 214013 + 2531011;
        return (state >> 16) & 0x7fff;
    }
    // 0 to 1, both ends included.
    constexpr float GetFloat() { return static_cast<float>(Get()) * (1.0f / 32767); }
};

// The mapping is reversed: the generator's 0 gives max, its 1 gives min.
constexpr float RandomRange(Rand& rand, float min, float max) {
    const float v = rand.GetFloat();
    return max * (1 - v) + min * v;
}

Vector3f RandomUnitVector(Rand& rand);
Vector3f RandomPointInsideUnitSphere(Rand& rand);
Vector3f RandomPointInsideEllipsoid(Rand& rand, const Vector3f& extents);
// A point in a shell under the ellipsoid's surface: minRange 0 fills the ellipsoid, 1 gives only its surface.
Vector3f RandomPointBetweenEllipsoid(Rand& rand, const Vector3f& extents, float minRange);
