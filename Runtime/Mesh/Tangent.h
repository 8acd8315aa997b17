#pragma once

#include "Runtime/Math/Vector3.h"

// A vertex's tangent frame. The bitangent is the cross product of normal and tangent times the handedness.
struct Tangent {
    Vector3f normal = {0, 1, 0};
    Vector3f tangent = {1, 0, 0};
    float handedness = 1;
};
