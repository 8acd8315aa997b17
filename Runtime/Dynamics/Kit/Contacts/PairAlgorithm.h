#pragma once

class btCollisionDispatcher;

namespace PhysicsKit {

// Makes solids, triangle meshes, height fields and their compounds collide with each other.
void RegisterPairAlgorithm(btCollisionDispatcher& dispatcher);

}  // namespace PhysicsKit
