#pragma once

#include "Runtime/Math/Vector3.h"

// The frame in which a vertex is lit. The third axis is the cross product of the two times the handedness.
struct Tangent {
    Vector3f normal = {0, 1, 0};
    Vector3f tangent = {1, 0, 0};
    float handedness = 1;
};
