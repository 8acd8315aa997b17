#pragma once

class btCollisionDispatcher;

namespace PhysicsKit {

// Makes convex shapes collide with each other.
void RegisterConvexPairAlgorithm(btCollisionDispatcher& dispatcher);

}  // namespace PhysicsKit
