#pragma once

class btCollisionDispatcher;

namespace PhysicsKit {

// Bullet lets triangle meshes pass through each other and through height fields. With this algorithm, a
// dynamic body's mesh meets them as its convex hull; against everything else it keeps its triangles.
void RegisterMeshPairAlgorithm(btCollisionDispatcher& dispatcher);

}  // namespace PhysicsKit
