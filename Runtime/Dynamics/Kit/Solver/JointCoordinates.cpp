#include "Runtime/Dynamics/Kit/Solver/JointCoordinates.h"

#include <algorithm>

#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/RotationAxes.h"

namespace PhysicsKit {

// Below this angle, in radians, a swing has no direction.
constexpr float kSmallestSwing = 1e-4f;
// Bounds the denominators that vanish at a swing of 180 degrees.
constexpr float kSmallestDenominator = 0.01f;

static Vector3f GetVectorPart(const Quaternionf& q) {
    return {q.x, q.y, q.z};
}

SwingTwist::SwingTwist(const Quaternionf& rotation, int twistAxis) : swing(rotation) {
    // Of half the twist, times the same factor.
    const float sine = GetVectorPart(rotation)[twistAxis] * (rotation.w < 0 ? -1.0f : 1.0f);
    const float cosine = std::abs(rotation.w);
    twist = 2 * std::atan2(sine, cosine);
    const float factor = std::sqrt(sine * sine + cosine * cosine);
    if (factor == 0) return;
    Vector3f untwist;
    untwist[twistAxis] = -sine / factor;
    swing = rotation * Quaternionf{untwist.x, untwist.y, untwist.z, cosine / factor};
}

Vector3f ToRotationVector(const Quaternionf& rotation) {
    const Quaternionf shortest = rotation.w < 0 ? -rotation : rotation;
    const float sine = Magnitude(GetVectorPart(shortest));
    return sine > 0 ? GetVectorPart(shortest) * (2 * std::atan2(sine, shortest.w) / sine) : Vector3f();
}

float UnwrapAngle(float angle, float reference) {
    return reference + std::remainder(angle - reference, 2 * kPI);
}

Axes GetAxes(const Quaternionf& frame) {
    const RotationAxes axes(frame);
    return {axes.x, axes.y, axes.z};
}

Jacobian GetAngularJacobian(const Vector3f& axis) {
    return {{}, -axis, axis};
}

Coordinates MeasureTranslation(const BodyPair& bodies, const Pose& first, const Pose& second,
                               const Vector3f& offset) {
    const Axes axes = GetAxes(first.rotation);
    Coordinates coordinates;
    for (int i = 0; i < 3; ++i)
        coordinates[i] = {Dot(offset, axes[i]), bodies.GetLinearJacobian(second.position, axes[i])};
    return coordinates;
}

Coordinates MeasureRotation(const Quaternionf& first, const Quaternionf& second, int twistAxis) {
    const SwingTwist parts(QuaternionInverse(first) * second, twistAxis);
    const Axes axes = GetAxes(first);
    const Vector3f from = axes[twistAxis], to = GetAxis(second, twistAxis);
    Coordinates coordinates;
    coordinates[twistAxis] = {
        parts.twist, GetAngularJacobian((from + to) / std::max(1 + Dot(from, to), kSmallestDenominator))};

    const Vector3f swing = ToRotationVector(parts.swing);
    const float angle = Magnitude(swing);
    const std::array others{(twistAxis + 1) % 3, (twistAxis + 2) % 3};
    if (angle < kSmallestSwing) {
        for (const int i : others) coordinates[i] = {swing[i], GetAngularJacobian(axes[i])};
        return coordinates;
    }
    // One part changes the angle of the swing, the other its direction.
    const Vector3f swingAxis = (axes[0] * swing.x + axes[1] * swing.y + axes[2] * swing.z) / angle;
    const float stretch = angle / std::max(std::sin(angle), angle * kSmallestDenominator);
    const Vector3f across = Vector3f::Cross(from, swingAxis),
                   turned = Vector3f::Cross(to, swingAxis) * stretch;
    for (const int i : others)
        coordinates[i] = {swing[i], GetAngularJacobian(swingAxis * Dot(swingAxis, axes[i]) +
                                                       turned * Dot(across, axes[i]))};
    return coordinates;
}

Coordinate MeasureEllipsoidGap(const BodyPair& bodies, const Coordinates& coordinates,
                               const Vector3f& radii) {
    // Scaled so that the ellipsoid is the unit sphere.
    Vector3f position, velocity, inverseRadii;
    float smallestRadius = kUnlimited;
    for (int i = 0; i < 3; ++i) {
        if (radii[i] == 0) continue;
        smallestRadius = std::min(smallestRadius, radii[i]);
        inverseRadii[i] = 1 / radii[i];
        position[i] = coordinates[i].position / radii[i];
        velocity[i] = bodies.GetVelocity(coordinates[i].jacobian) / radii[i];
    }
    // At the centre, the surface that matters is the one ahead.
    const float length = Magnitude(position);
    const Vector3f outwards = NormalizeVector3fSafe(length > Vector3f::epsilon ? position : velocity);
    const Vector3f gradient = Scale(outwards, inverseRadii);
    const float slope = Magnitude(gradient);
    if (slope == 0) return {smallestRadius, {}};

    Coordinate gap{(1 - length) / slope, {}};
    for (int i = 0; i < 3; ++i)
        gap.jacobian = gap.jacobian + coordinates[i].jacobian * (-gradient[i] / slope);
    return gap;
}

}  // namespace PhysicsKit
