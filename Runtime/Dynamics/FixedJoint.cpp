#include "Runtime/Dynamics/FixedJoint.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(FixedJoint)
ALLOW_MULTIPLE_COMPONENTS(FixedJoint)

template <class Context>
void FixedJoint::Transfer(Context& transfer) {
    TransferConnection(transfer);
    TransferBreakLimits(transfer);
}
IMPLEMENT_ENGINE_FIELDS(FixedJoint)

PhysicsKit::JointDescription FixedJoint::Describe() const {
    return PhysicsKit::JointDescription::AllLocked();
}

}  // namespace Orvel
