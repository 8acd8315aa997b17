#include "Runtime/Dynamics/FixedJoint.h"

#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(FixedJoint)

template <class Context>
void FixedJoint::Transfer(Context& transfer) {
    TransferConnection(transfer);
    TransferBreakLimits(transfer);
}
IMPLEMENT_ENGINE_FIELDS(FixedJoint)

PhysicsKit::JointSettings FixedJoint::MakeSettings() const {
    PhysicsKit::JointSettings settings;
    for (int axis = 0; axis < 3; ++axis)
        settings.linear[axis].freedom = settings.angular[axis].freedom = PhysicsKit::kLocked;
    return settings;
}

}  // namespace Orvel
