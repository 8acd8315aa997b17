#pragma once

#include <cstdint>

inline constexpr float kPI = 3.1415927f;
inline constexpr float kRadiansPerDegree = kPI / 180;

// The largest integer not greater than f, for |f| < 2^31.
constexpr int32_t FloorfToInt(float f) {
    const int32_t truncated = static_cast<int32_t>(f);
    return static_cast<float>(truncated) > f ? truncated - 1 : truncated;
}

// Truncates towards zero. Values out of range are clamped, and NaN gives 0.
constexpr int32_t FloatToIntSaturated(float f) {
    if (f != f) return 0;
    if (f >= 2147483648.0f) return INT32_MAX;
    return f <= -2147483648.0f ? INT32_MIN : static_cast<int32_t>(f);
}
