#pragma once

class btCollisionDispatcher;

namespace PhysicsKit {

// Makes solids, triangle meshes and height fields collide with each other.
void RegisterPairAlgorithm(btCollisionDispatcher& dispatcher);

}  // namespace PhysicsKit
