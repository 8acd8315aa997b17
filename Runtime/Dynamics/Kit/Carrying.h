#pragma once

#include <vector>

#include "Runtime/Math/Vector3.h"
#include "Runtime/Utilities/IntrusiveList.h"

class btDispatcher;

namespace PhysicsKit {

class Actor;
class Body;
class Wheel;

struct CarriedBody {
    Body* body;
    // In metres.
    Vector3f way;
};

// Scripts move lifts and doors by placing them anew, so that these have no velocity. What stands on one or is
// in its way moves along with it, as if both stood still.
std::vector<CarriedBody> CarryBodies(IntrusiveList<Actor>& placed, btDispatcher& dispatcher,
                                     const std::vector<Wheel*>& wheels, const Vector3f& gravity);

}  // namespace PhysicsKit
