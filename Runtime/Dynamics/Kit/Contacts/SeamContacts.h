#pragma once

#include <span>

class btPersistentManifold;

namespace PhysicsKit {

// A body rests slightly deep in the floor, and so touches the sides of the next floor tile, too. This makes
// shapes that lie flush act as one surface.
void RemoveSeamContacts(std::span<btPersistentManifold* const> manifolds);

}  // namespace PhysicsKit
