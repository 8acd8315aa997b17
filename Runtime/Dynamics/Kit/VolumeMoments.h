#pragma once

#include <span>

#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Math/Matrix3x3.h"

namespace PhysicsKit {

// What a solid needs for its mass properties: how much there is of it, where, and how far it spreads.
struct VolumeMoments {
    float volume = 0;
    Vector3f center;
    // The integral of p * transposed(p) over the volume, with p measured from the centre.
    Matrix3x3f spread;

    void Add(const VolumeMoments& other);
    VolumeMoments TransformedBy(const Pose& pose) const;
};

VolumeMoments GetBoxMoments(const Vector3f& halfExtents);
VolumeMoments GetSphereMoments(float radius);
// Along y, with the height between the centres of the caps.
VolumeMoments GetCapsuleMoments(float radius, float height);
// The corners of triangles that close around a volume, three each.
VolumeMoments GetPolyhedronMoments(std::span<const Vector3f> corners);

// Turns the moments into the principal axes: their rotation, and the inertia about each for a mass of 1.
void GetPrincipalInertia(const VolumeMoments& moments, Quaternionf& axes, Vector3f& inertiaPerMass);

}  // namespace PhysicsKit
