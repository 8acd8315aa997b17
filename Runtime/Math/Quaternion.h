#pragma once

#include "Runtime/Math/Vector3.h"

struct Matrix3x3f;
struct Matrix4x4f;

// Rotations are quaternions of unit length; w is the scalar part. p * q rotates by q first, then by p.
struct Quaternionf {
    // Like every stored value the default is all zeros, not the identity.
    float x = 0, y = 0, z = 0, w = 0;

    static const Quaternionf identity;

    constexpr bool operator==(const Quaternionf&) const = default;

    // Along the shorter arc, without clamping t; the result has unit length only within rounding.
    static Quaternionf Slerp(const Quaternionf& a, const Quaternionf& b, float t);
};

inline constexpr Quaternionf Quaternionf::identity{0, 0, 0, 1};

constexpr float Dot(const Quaternionf& a, const Quaternionf& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

constexpr Quaternionf operator+(const Quaternionf& a, const Quaternionf& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
constexpr Quaternionf operator-(const Quaternionf& a, const Quaternionf& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
}
constexpr Quaternionf operator-(const Quaternionf& q) {
    return {-q.x, -q.y, -q.z, -q.w};
}

constexpr Quaternionf QuaternionMultiply(const Quaternionf& p, const Quaternionf& q) {
    return {p.x * q.w + p.w * q.x + p.y * q.z - p.z * q.y, p.y * q.w + p.w * q.y + p.z * q.x - p.x * q.z,
            p.z * q.w + p.w * q.z + p.x * q.y - p.y * q.x, p.w * q.w - p.x * q.x - p.y * q.y - p.z * q.z};
}
constexpr Quaternionf operator*(const Quaternionf& p, const Quaternionf& q) {
    return QuaternionMultiply(p, q);
}
// q = q * r.
constexpr void QuaternionMultiplyInPlace(Quaternionf& q, const Quaternionf& r) {
    q = QuaternionMultiply(q, r);
}

constexpr Quaternionf QuaternionScale(const Quaternionf& q, float s) {
    return {q.x * s, q.y * s, q.z * s, q.w * s};
}
constexpr void QuaternionDivideScalar(Quaternionf& q, float s) {
    q = {q.x / s, q.y / s, q.z / s, q.w / s};
}

// The conjugate, which is the inverse of a unit quaternion.
constexpr Quaternionf QuaternionInverse(const Quaternionf& q) {
    return {-q.x, -q.y, -q.z, q.w};
}

// A quaternion too short or too long to be a rotation gives the identity.
Quaternionf QuaternionNormalize(const Quaternionf& q);
Quaternionf QuaternionNormalizeFast(const Quaternionf& q);

// Normalised linear interpolation along the shorter arc, without clamping t.
Quaternionf QuaternionLerp(const Quaternionf& a, const Quaternionf& b, float t);

// Angles are in radians, counter-clockwise seen from the tip of the axis.
Quaternionf QuaternionFromAxisAngle(const Vector3f& unitAxis, float angle);
// The axis may have any length; one too short to have a direction gives the identity.
Quaternionf AxisAngleToQuaternionSafe(const Vector3f& axis, float angle);
void QuaternionToAxisAngle(const Quaternionf& q, Vector3f& axis, float& angle);

Vector3f QuaternionRotateVector(const Quaternionf& q, const Vector3f& v);

void QuaternionToMatrix3x3(const Quaternionf& q, Matrix3x3f& m);
void QuaternionToMatrix4x4(const Quaternionf& q, Matrix4x4f& m);
void MatrixToQuaternion(const Matrix3x3f& rotation, Quaternionf& q);

// Euler angles are in radians; a vector is rotated about Z first, then about X, then about Y.
Quaternionf EulerToQuaternion(const Vector3f& euler);
Vector3f QuaternionToEuler(const Quaternionf& q);
// Returns false near gimbal lock, where only a slight tilt would tell the Y angle from the Z angle: Z is then
// 0, and the tilt is lost.
bool MatrixToEuler(const Matrix3x3f& rotation, Vector3f& euler);
// Brings angles that are at most one turn off into 0 to two pi, leaving tiny negative ones alone.
void MakePositive(Vector3f& euler);

// The shortest rotation that takes one direction onto another.
Quaternionf QuaternionFromToRotation(const Vector3f& unitFrom, const Vector3f& unitTo);
// The vectors may have any length; one too short to have a direction gives the identity.
Quaternionf QuaternionFromToRotationSafe(const Vector3f& from, const Vector3f& to);

// The rotation that takes +Z onto forward and +Y as near to up as it can. Returns false, with the output
// untouched, if forward is zero or parallel to up.
bool LookRotationToMatrix(const Vector3f& forward, const Vector3f& up, Matrix3x3f& m);
bool LookRotationToQuaternion(const Vector3f& forward, const Vector3f& up, Quaternionf& q);
