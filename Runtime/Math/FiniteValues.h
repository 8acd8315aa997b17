#pragma once

#include <cmath>

#include "Runtime/Math/Quaternion.h"

// False if any component is infinite or NaN, which would spread to everything computed from it.
inline bool IsFinite(float value) {
    return std::isfinite(value);
}
inline bool IsFinite(const Vector3f& v) {
    return IsFinite(v.x) && IsFinite(v.y) && IsFinite(v.z);
}
inline bool IsFinite(const Quaternionf& q) {
    return IsFinite(q.x) && IsFinite(q.y) && IsFinite(q.z) && IsFinite(q.w);
}
