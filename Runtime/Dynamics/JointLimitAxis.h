#pragma once

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/JointSettings.h"
#include "Runtime/Dynamics/Kit/Joint.h"

// Soft limits as the kit takes them. `unit` is kRadiansPerDegree, or 1 for distances.

inline void SetLimits(PhysicsKit::JointAxis& axis, const SoftJointLimit& low, const SoftJointLimit& high,
                      float unit) {
    const bool isSwapped = high.limit < low.limit;
    const SoftJointLimit& lower = isSwapped ? high : low;
    const SoftJointLimit& upper = isSwapped ? low : high;
    axis.low = lower.limit * unit;
    axis.high = upper.limit * unit;
    axis.lowBounce = lower.bouncyness;
    axis.highBounce = upper.bouncyness;
    axis.limitSpring = std::max(lower.spring, upper.spring);
    axis.limitDamper = std::max(lower.damper, upper.damper);
}

inline void SetSymmetricLimit(PhysicsKit::JointAxis& axis, const SoftJointLimit& limit, float unit) {
    SoftJointLimit opposite = limit;
    opposite.limit = -limit.limit;
    SetLimits(axis, opposite, limit, unit);
}
