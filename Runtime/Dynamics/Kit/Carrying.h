#pragma once

#include <vector>

#include "Runtime/Utilities/IntrusiveList.h"

class btDispatcher;
struct Vector3f;

namespace PhysicsKit {

class Actor;
class Wheel;

// Call this before a step. Scripts move lifts and doors by placing them anew, so that these have no velocity.
// What stands on one or is in its way moves along with it, as if both stood still. What has moved further
// than a jump leaves behind what it has touched.
void CarryBodies(IntrusiveList<Actor>& placed, btDispatcher& dispatcher, const std::vector<Wheel*>& wheels,
                 const Vector3f& gravity, float jump);

}  // namespace PhysicsKit
