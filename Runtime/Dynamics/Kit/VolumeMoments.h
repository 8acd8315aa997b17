#pragma once

#include <span>

#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Math/Matrix3x3.h"

namespace PhysicsKit {

// The volume, centroid and second moments of a solid, from which its mass properties follow.
struct VolumeMoments {
    float volume = 0;
    Vector3f center;
    // The integral of p * transposed(p) over the volume, with p measured from the centre.
    Matrix3x3f spread;

    void Add(const VolumeMoments& other);
    VolumeMoments TransformedBy(const Pose& pose) const;
};

VolumeMoments GetBoxMoments(const Vector3f& halfExtents, const Vector3f& center = {});
// The axis is y; the height is the distance between the centres of the caps, and 0 for a sphere.
VolumeMoments GetCapsuleMoments(float radius, float height);
// Takes three corners for each triangle of a closed surface.
VolumeMoments GetPolyhedronMoments(std::span<const Vector3f> corners);

// Computes the rotation of the principal axes and the inertia about each for a unit mass.
void GetPrincipalInertia(const VolumeMoments& moments, Quaternionf& axes, Vector3f& inertiaPerMass);

}  // namespace PhysicsKit
