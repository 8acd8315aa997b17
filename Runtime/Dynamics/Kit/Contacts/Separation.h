#pragma once

// Included by the sources of Kit only.

#include <span>

#include "Runtime/Dynamics/Kit/Contacts/Solid.h"

namespace PhysicsKit {

// The direction along which two solids are furthest apart, or overlap least.
struct Separation {
    // From the second solid to the first.
    btVector3 normal;
    // Negative if they overlap.
    btScalar distance;
    // On the second solid.
    btVector3 point;
};

inline btScalar GetDistance(const PlacedSolid& first, const PlacedSolid& second, const btVector3& normal) {
    return -first.GetReach(-normal) - second.GetReach(normal);
}

// How far apart they were before the step.
btScalar GetDistanceBefore(const PlacedSolid& first, const PlacedSolid& second, const btVector3& normal);

// Takes the normals of the contacts in the last step. Solids that came to overlap within the step are parted
// the way they came.
Separation FindSeparation(const PlacedSolid& first, const PlacedSolid& second,
                          std::span<const btVector3> lastNormals);

// Turns a separation to that of a face which parts the solids nearly as well: then it is the face that
// touches.
void PreferFaces(const PlacedSolid& first, const PlacedSolid& second, Separation& separation);

}  // namespace PhysicsKit
