#pragma once

#include <cstdint>

#include "Runtime/Math/Vector3.h"

namespace PhysicsKit {

// How the values of two touching surfaces are combined. Of two different modes the greater one applies.
enum CombineMode : int32_t { kAverage = 0, kMinimum = 1, kMultiply = 2, kMaximum = 3 };

// How a shape slides and bounces.
struct Surface {
    float dynamicFriction = 0;
    float staticFriction = 0;
    float bounciness = 0;
    CombineMode frictionCombine = kAverage;
    CombineMode bounceCombine = kAverage;
    // The second pair of frictions applies along this unit vector in the shape's space. Zero for isotropic
    // surfaces.
    Vector3f direction2;
    float dynamicFriction2 = 0;
    float staticFriction2 = 0;
};

}  // namespace PhysicsKit
