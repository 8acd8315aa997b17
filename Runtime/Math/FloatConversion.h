#pragma once

#include <cstdint>

inline constexpr float kPI = 3.1415927f;

// The largest integer not greater than f, for |f| < 2^31.
constexpr int32_t FloorfToInt(float f) {
    const int32_t truncated = static_cast<int32_t>(f);
    return static_cast<float>(truncated) > f ? truncated - 1 : truncated;
}
