#pragma once

class btCollisionDispatcher;

namespace PhysicsKit {

// Makes convex shapes collide with triangle meshes and height fields.
void RegisterConcavePairAlgorithm(btCollisionDispatcher& dispatcher);

}  // namespace PhysicsKit
