#pragma once

#include <array>
#include <bit>
#include <cmath>
#include <cstddef>

#include "Runtime/Math/FloatConversion.h"

// Smaller differences of times, or of fractions of a segment, are rounding errors.
constexpr float kCurveEpsilon = 0.00001f;

// Curves treat all components of a value alike: a float has one, a vector three, a quaternion four.
template <class T>
using Components = std::array<float, sizeof(T) / sizeof(float)>;

// operation(a.x, b.x, ...), operation(a.y, b.y, ...) and so on, as one value.
template <class Operation, class T, class... More>
T MapComponents(Operation operation, const T& first, const More&... more) {
    Components<T> results;
    for (size_t i = 0; i < results.size(); ++i)
        results[i] =
            operation(std::bit_cast<Components<T>>(first)[i], std::bit_cast<Components<More>>(more)[i]...);
    return std::bit_cast<T>(results);
}

// Wraps t into [0, length).
template <class Number>
Number Repeat(Number t, Number length) {
    return length > 0 ? t - length * std::floor(t / length) : 0;
}
// A triangle wave: 0 at 0, length at length, 0 at twice the length.
template <class Number>
Number PingPong(Number t, Number length) {
    return length - std::abs(Repeat(t, 2 * length) - length);
}

// The cubic from p0 to p1 with the slopes m0 and m1, for u from 0 to 1, and its slope.
constexpr float HermiteInterpolate(float u, float p0, float m0, float m1, float p1) {
    const float u2 = u * u, u3 = u2 * u;
    return p0 * (2 * u3 - 3 * u2 + 1) + m0 * (u3 - 2 * u2 + u) + m1 * (u3 - u2) + p1 * (3 * u2 - 2 * u3);
}
constexpr float HermiteDerivative(float u, float p0, float m0, float m1, float p1) {
    const float u2 = u * u;
    return p0 * (6 * u2 - 6 * u) + m0 * (3 * u2 - 4 * u + 1) + m1 * (3 * u2 - 2 * u) + p1 * (6 * u - 6 * u2);
}

// y / x, or 0 if the time difference x is nearly zero.
inline float SafeDeltaDivide(float y, float x) {
    return std::abs(x) > kCurveEpsilon ? y / x : 0;
}

// Halves are rounded away from zero.
constexpr int32_t RoundfToInt(float v) {
    return FloatToIntSaturated(v > 0 ? v + 0.5f : v - 0.5f);
}
