#pragma once

#include <cmath>

#include "Runtime/Math/FiniteValues.h"
#include "Runtime/Math/RotationAxes.h"

namespace PhysicsKit {

inline constexpr char kNotFiniteError[] = "Invalid parameter because it was infinity or nan.";

// A position and a rotation. Scale never enters physics: it is part of the shapes' sizes.
struct Pose {
    Vector3f position;
    Quaternionf rotation = Quaternionf::identity;

    bool operator==(const Pose&) const = default;

    Vector3f TransformPoint(const Vector3f& point) const {
        return RotationAxes(rotation).Combine(point) + position;
    }
    Vector3f InverseTransformPoint(const Vector3f& point) const {
        return RotationAxes(QuaternionInverse(rotation)).Combine(point - position);
    }
};

// Transforms b from the local space of a to the space that a is given in.
inline Pose operator*(const Pose& a, const Pose& b) {
    return {a.TransformPoint(b.position), a.rotation * b.rotation};
}
inline Pose Inverse(const Pose& pose) {
    const Quaternionf rotation = QuaternionInverse(pose.rotation);
    return {QuaternionRotateVector(rotation, -pose.position), rotation};
}

using ::IsFinite;
inline bool IsFinite(const Pose& pose) {
    return IsFinite(pose.position) && IsFinite(pose.rotation);
}

// Whether two poses differ by rounding errors only.
inline bool IsClose(const Pose& a, const Pose& b) {
    constexpr float kMaxSquaredDistance = 1e-9f, kMinRotationDot = 1 - 1e-6f;
    return SqrMagnitude(a.position - b.position) < kMaxSquaredDistance &&
           std::abs(Dot(a.rotation, b.rotation)) > kMinRotationDot;
}

}  // namespace PhysicsKit
