#pragma once

#include <cstdint>

#include "Runtime/Dynamics/Kit/Solver/Constraint.h"

namespace PhysicsKit {

// The values are stored in data files and used by scripts.
enum Freedom : int32_t { kLocked = 0, kLimited = 1, kFree = 2 };

struct AxisLimit {
    float position = 0;
    // The fraction of the impact speed that a hard limit returns.
    float bounce = 0;
    // 0 for a hard limit.
    float spring = 0;
    float damper = 0;
};

// Pulls towards the target position, and damps towards the target velocity.
struct AxisSpring {
    bool IsActive() const { return stiffness > 0 || damping > 0; }

    float stiffness = 0;
    float damping = 0;
    float targetPosition = 0;
    float targetVelocity = 0;
    float maximumForce = kUnlimited;
};

// Holds the target velocity with as much force as that takes, up to the maximum.
struct AxisMotor {
    float targetVelocity = 0;
    float maximumForce = 0;
    // A free-spinning motor accelerates but never brakes.
    bool spinsFreely = false;
};

// One of the six degrees of freedom: along an axis, in metres and newtons, or about it, in radians and newton
// metres.
struct JointAxis {
    Freedom freedom = kFree;
    AxisLimit low{};
    AxisLimit high{};
    AxisSpring spring{};
    AxisMotor motor{};
};

// Acts along the line between the anchors while their distance is outside the range.
struct DistanceSpring {
    bool IsValid() const { return minimum >= 0 && maximum >= minimum && stiffness >= 0 && damping >= 0; }

    float minimum = 0;
    float maximum = 0;
    float stiffness = 0;
    float damping = 0;
};

// Positions, angles and velocities are those of the second end in the frame of the first.
struct JointDescription {
    static JointDescription AllLocked() {
        JointDescription description;
        for (int axis = 0; axis < 3; ++axis)
            description.linear[axis].freedom = description.angular[axis].freedom = kLocked;
        return description;
    }

    // Two or three limited axes keep the anchor within a circle or sphere whose radii are their high limits.
    JointAxis linear[3];
    // The twist about x, and the swing about y and z. Two limited swings form an elliptical cone, unless one
    // is much narrower than the other.
    JointAxis angular[3];
    // The target of the angular springs. If only one axis can turn, its target position is added.
    Quaternionf targetRotation = Quaternionf::identity;
    // Whether the angular springs take the shortest arc, instead of treating twist and swing separately.
    bool drivesAlongShortestArc = false;
    DistanceSpring distance;
    // Errors of locked axes beyond these are removed at once.
    float projectionDistance = kUnlimited;
    float projectionAngle = kUnlimited;
    // A greater load breaks the joint.
    float breakForce = kUnlimited;
    float breakTorque = kUnlimited;
};

}  // namespace PhysicsKit
