#pragma once

#include <cmath>

struct Vector2f {
    float x = 0, y = 0;

    static const Vector2f zero;

    constexpr Vector2f& operator+=(const Vector2f& v) { return *this = {x + v.x, y + v.y}; }
    constexpr Vector2f& operator-=(const Vector2f& v) { return *this = {x - v.x, y - v.y}; }
    constexpr Vector2f& operator*=(float s) { return *this = {x * s, y * s}; }
    constexpr Vector2f& operator/=(float s) { return *this = {x / s, y / s}; }
    constexpr bool operator==(const Vector2f&) const = default;
};

inline constexpr Vector2f Vector2f::zero{0, 0};

constexpr Vector2f operator+(const Vector2f& a, const Vector2f& b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr Vector2f operator-(const Vector2f& a, const Vector2f& b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr Vector2f operator-(const Vector2f& v) {
    return {-v.x, -v.y};
}
constexpr Vector2f operator*(const Vector2f& v, float s) {
    return {v.x * s, v.y * s};
}
constexpr Vector2f operator*(float s, const Vector2f& v) {
    return v * s;
}
constexpr Vector2f operator/(const Vector2f& v, float s) {
    return {v.x / s, v.y / s};
}

constexpr float Dot(const Vector2f& a, const Vector2f& b) {
    return a.x * b.x + a.y * b.y;
}
constexpr float SqrMagnitude(const Vector2f& v) {
    return Dot(v, v);
}
inline float Magnitude(const Vector2f& v) {
    return std::sqrt(SqrMagnitude(v));
}
