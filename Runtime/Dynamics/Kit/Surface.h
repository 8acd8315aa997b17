#pragma once

#include <cstdint>

#include "Runtime/Math/Vector3.h"

namespace PhysicsKit {

// What two touching surfaces make of their two values. Where they disagree, the greater one decides.
enum CombineMode : int32_t { kAverage = 0, kMinimum = 1, kMultiply = 2, kMaximum = 3 };

// How a shape slides and bounces.
struct Surface {
    float dynamicFriction = 0;
    float staticFriction = 0;
    float bounciness = 0;
    CombineMode frictionCombine = kAverage;
    CombineMode bounceCombine = kAverage;
    // Along this direction of the shape, a unit vector, the second pair of frictions holds. Zero for surfaces
    // that are the same all around.
    Vector3f direction2;
    float dynamicFriction2 = 0;
    float staticFriction2 = 0;
};

}  // namespace PhysicsKit
