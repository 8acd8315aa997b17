#pragma once

#include "Runtime/Math/Vector3.h"

// The direction may have any length: distances along the ray are multiples of it.
struct Ray {
    Vector3f origin;
    Vector3f direction;
};
