#pragma once

class btCollisionDispatcher;

namespace PhysicsKit {

// Improves Bullet's contacts between boxes and round shapes or hulls.
void RegisterConvexPairAlgorithm(btCollisionDispatcher& dispatcher);

}  // namespace PhysicsKit
