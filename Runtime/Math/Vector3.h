#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

// Positions, directions, scales and Euler angles.
struct Vector3f {
    float x = 0, y = 0, z = 0;

    static const Vector3f zero;
    static const Vector3f one;
    static const Vector3f xAxis;
    static const Vector3f yAxis;
    static const Vector3f zAxis;
    static const Vector3f infinityVec;
    static constexpr float infinity = std::numeric_limits<float>::infinity();
    // Lengths up to this count as zero wherever a routine guards against a vector without direction.
    static constexpr float epsilon = 0.00001f;

    constexpr float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr float& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }

    constexpr Vector3f& operator+=(const Vector3f& v) { return *this = {x + v.x, y + v.y, z + v.z}; }
    constexpr Vector3f& operator-=(const Vector3f& v) { return *this = {x - v.x, y - v.y, z - v.z}; }
    constexpr Vector3f& operator*=(float s) { return *this = {x * s, y * s, z * s}; }
    constexpr Vector3f& operator/=(float s) { return *this = {x / s, y / s, z / s}; }
    constexpr bool operator==(const Vector3f&) const = default;

    static constexpr Vector3f Cross(const Vector3f& a, const Vector3f& b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }

    // Component-wise. Where the two are equal or one is NaN, the result is the first argument's component.
    static constexpr Vector3f Min(const Vector3f& a, const Vector3f& b) {
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
    }
    static constexpr Vector3f Max(const Vector3f& a, const Vector3f& b) {
        return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
    }

    // Both extrapolate when t lies outside 0 to 1.
    static constexpr Vector3f Lerp(const Vector3f& a, const Vector3f& b, float t);
    // Rotates the direction along the great circle and interpolates the length.
    static Vector3f Slerp(const Vector3f& a, const Vector3f& b, float t);
};

inline constexpr Vector3f Vector3f::zero{0, 0, 0};
inline constexpr Vector3f Vector3f::one{1, 1, 1};
inline constexpr Vector3f Vector3f::xAxis{1, 0, 0};
inline constexpr Vector3f Vector3f::yAxis{0, 1, 0};
inline constexpr Vector3f Vector3f::zAxis{0, 0, 1};
inline constexpr Vector3f Vector3f::infinityVec{infinity, infinity, infinity};

constexpr Vector3f operator+(const Vector3f& a, const Vector3f& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr Vector3f operator-(const Vector3f& a, const Vector3f& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr Vector3f operator-(const Vector3f& v) {
    return {-v.x, -v.y, -v.z};
}
constexpr Vector3f operator*(const Vector3f& v, float s) {
    return {v.x * s, v.y * s, v.z * s};
}
constexpr Vector3f operator*(float s, const Vector3f& v) {
    return v * s;
}
constexpr Vector3f operator/(const Vector3f& v, float s) {
    return {v.x / s, v.y / s, v.z / s};
}

constexpr Vector3f Vector3f::Lerp(const Vector3f& a, const Vector3f& b, float t) {
    return a * (1 - t) + b * t;
}

constexpr float Dot(const Vector3f& a, const Vector3f& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr float SqrMagnitude(const Vector3f& v) {
    return Dot(v, v);
}
inline float Magnitude(const Vector3f& v) {
    return std::sqrt(SqrMagnitude(v));
}

constexpr Vector3f Scale(const Vector3f& a, const Vector3f& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
inline Vector3f Abs(const Vector3f& v) {
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}

// The zero vector gives NaN.
inline Vector3f NormalizeVector3f(const Vector3f& v) {
    return v / Magnitude(v);
}
// A vector too short to have a direction gives zero.
Vector3f NormalizeVector3fSafe(const Vector3f& v);

// A unit vector perpendicular to the unit vector n.
Vector3f OrthoNormalVector(const Vector3f& n);
// Makes the vectors orthonormal, keeping the direction of the first.
void OrthoNormalize(Vector3f& a, Vector3f& b);
void OrthoNormalize(Vector3f& a, Vector3f& b, Vector3f& c);

// Steps towards a target by at most maxDelta, never past it.
float ClampedMove(float from, float to, float maxDelta);
Vector3f MoveTowards(const Vector3f& current, const Vector3f& target, float maxDelta);
// Steps the direction and the length separately.
Vector3f RotateTowards(const Vector3f& current, const Vector3f& target, float maxRadiansDelta,
                       float maxMagnitudeDelta);
