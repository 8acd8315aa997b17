#pragma once

class btPersistentManifold;

namespace PhysicsKit {

// Bullet collides a solid with each triangle of a mesh or height field separately, and finds one point for
// each. This makes coplanar triangles act as one surface. Other manifolds are left alone.
void CorrectMeshContacts(btPersistentManifold& manifold);

}  // namespace PhysicsKit
