#pragma once

#include <utility>

class btManifoldPoint;
class btPersistentManifold;

namespace PhysicsKit {

class Shape;

// Gives a contact the friction and the bounciness of its two shapes.
void ApplySurfaces(btManifoldPoint& point, const btPersistentManifold& manifold, Shape& a, Shape& b);

// The two shapes that touch at a point, in the order of the manifold's objects.
std::pair<Shape*, Shape*> GetContactShapes(const btPersistentManifold& manifold,
                                           const btManifoldPoint& point);

}  // namespace PhysicsKit
