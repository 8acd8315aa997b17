#pragma once

#include <utility>

#include "Runtime/Dynamics/JointSettings.h"
#include "Runtime/Dynamics/Kit/JointDescription.h"

// Converts limits for the kit. `unit` is kRadiansPerDegree, or 1 for distances.

// The two limits may be given in either order.
inline void SetAxisLimits(PhysicsKit::JointAxis& axis, const SoftJointLimit& low, const SoftJointLimit& high,
                          float unit) {
    axis.low = {low.limit * unit, low.bouncyness, low.spring, low.damper};
    axis.high = {high.limit * unit, high.bouncyness, high.spring, high.damper};
    if (axis.high.position < axis.low.position) std::swap(axis.low, axis.high);
}

inline void SetSymmetricLimit(PhysicsKit::JointAxis& axis, const SoftJointLimit& limit, float unit) {
    SoftJointLimit opposite = limit;
    opposite.limit = -limit.limit;
    SetAxisLimits(axis, opposite, limit, unit);
}
