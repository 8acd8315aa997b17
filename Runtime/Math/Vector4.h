#pragma once

struct Vector4f {
    float x = 0, y = 0, z = 0, w = 0;

    static const Vector4f zero;

    constexpr Vector4f& operator+=(const Vector4f& v) { return *this = {x + v.x, y + v.y, z + v.z, w + v.w}; }
    constexpr Vector4f& operator-=(const Vector4f& v) { return *this = {x - v.x, y - v.y, z - v.z, w - v.w}; }
    constexpr Vector4f& operator*=(float s) { return *this = {x * s, y * s, z * s, w * s}; }
    constexpr Vector4f& operator/=(float s) { return *this = {x / s, y / s, z / s, w / s}; }
    constexpr bool operator==(const Vector4f&) const = default;
};

inline constexpr Vector4f Vector4f::zero{0, 0, 0, 0};

constexpr Vector4f operator+(Vector4f a, const Vector4f& b) {
    return a += b;
}
constexpr Vector4f operator-(Vector4f a, const Vector4f& b) {
    return a -= b;
}
constexpr Vector4f operator-(const Vector4f& v) {
    return {-v.x, -v.y, -v.z, -v.w};
}
constexpr Vector4f operator*(Vector4f v, float s) {
    return v *= s;
}
constexpr Vector4f operator*(float s, Vector4f v) {
    return v *= s;
}
constexpr Vector4f operator/(Vector4f v, float s) {
    return v /= s;
}

constexpr float Dot(const Vector4f& a, const Vector4f& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}
