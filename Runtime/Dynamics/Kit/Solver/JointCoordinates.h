#pragma once

#include <array>

#include "Runtime/Dynamics/Kit/Solver/Constraint.h"

namespace PhysicsKit {

// A distance or an angle between two bodies.
struct Coordinate {
    float position = 0;
    Jacobian jacobian;
};
using Coordinates = std::array<Coordinate, 3>;

// A rotation as a twist about one axis, followed by a swing of that axis.
struct SwingTwist {
    SwingTwist(const Quaternionf& rotation, int twistAxis);

    // From -pi to pi.
    float twist;
    Quaternionf swing;
};

// The axis times the angle, which is at most pi.
Vector3f ToRotationVector(const Quaternionf& rotation);
// The angle plus the whole turns that bring it nearest to the reference.
float UnwrapAngle(float angle, float reference);
using Axes = std::array<Vector3f, 3>;
Axes GetAxes(const Quaternionf& frame);
inline Vector3f GetAxis(const Quaternionf& frame, int axis) {
    return GetAxes(frame)[axis];
}
Jacobian GetAngularJacobian(const Vector3f& axis);

// The frames are in world space. The offset from the first to the second, along the axes of the first.
Coordinates MeasureTranslation(const BodyPair& bodies, const Pose& first, const Pose& second,
                               const Vector3f& offset);
// The twist about the given axis, and the other two components of the swing's rotation vector. Unlike Euler
// angles, these are regular up to a swing of 180 degrees.
Coordinates MeasureRotation(const Quaternionf& first, const Quaternionf& second, int twistAxis);
// The distance to the surface of an ellipsoid, positive inside. Axes whose radius is 0 take no part.
Coordinate MeasureEllipsoidGap(const BodyPair& bodies, const Coordinates& coordinates, const Vector3f& radii);

}  // namespace PhysicsKit
