#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>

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
    return -first.GetExtent(-normal) - second.GetExtent(normal);
}

// Triangles have no sides: what leans on the edge of one needs the points of the last step, which tell where
// it touched.
Separation FindSeparation(const PlacedSolid& first, const PlacedSolid& second,
                          std::span<const btManifoldPoint> oldPoints = {});

// Goes on from a separation to where the solids touch within the present step, and returns the share of the
// step after which they do, or 1 if the last separation keeps them apart until its end.
btScalar FindMeeting(const PlacedSolid& first, const PlacedSolid& second, Separation& separation);

// Turns a separation to that of a face which parts the solids nearly as well: then it is the face that
// touches.
void PreferFaces(const PlacedSolid& first, const PlacedSolid& second, Separation& separation);

}  // namespace PhysicsKit
