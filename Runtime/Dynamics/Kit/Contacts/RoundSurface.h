#pragma once

// Included by the sources of Kit only.

#include <vector>

#include "Runtime/Dynamics/Kit/Contacts/Solid.h"

namespace PhysicsKit {

// Makes triangles act on a ball as the round surface that they stand for, so that it rolls from one to the
// next without losing speed. Those that continue the surface where the ball is nearest to it are laid into
// the plane that fits the surface best within the ball's radius.
void RoundTriangles(std::vector<Face>& triangles, const btVector3& center, btScalar radius);

}  // namespace PhysicsKit
