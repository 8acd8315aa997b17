#pragma once

#include "Runtime/Math/Quaternion.h"

// The columns of a rotation's matrix, for code that uses them without storing the matrix.
struct RotationAxes {
    Vector3f x, y, z;

    explicit RotationAxes(const Quaternionf& q) {
        const float x2 = q.x * 2, y2 = q.y * 2, z2 = q.z * 2;
        const float xx = q.x * x2, yy = q.y * y2, zz = q.z * z2;
        const float xy = q.x * y2, xz = q.x * z2, yz = q.y * z2;
        const float wx = q.w * x2, wy = q.w * y2, wz = q.w * z2;
        x = {1 - (yy + zz), xy + wz, xz - wy};
        y = {xy - wz, 1 - (xx + zz), yz + wx};
        z = {xz + wy, yz - wx, 1 - (xx + yy)};
    }

    // The vector whose coordinates along the axes are given.
    Vector3f Combine(const Vector3f& v) const { return x * v.x + y * v.y + z * v.z; }

    void Scale(const Vector3f& scale) {
        x = x * scale.x;
        y = y * scale.y;
        z = z * scale.z;
    }
};
