#include "Runtime/Dynamics/SpringJoint.h"

#include <algorithm>

#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(SpringJoint)

template <class Context>
void SpringJoint::Transfer(Context& transfer) {
    TransferConnection(transfer);
    transfer.Transfer(m_Anchor, "m_Anchor", kMetaSetting);
    transfer.Transfer(m_Spring, "m_Spring", kMetaSetting);
    transfer.Transfer(m_Damper, "m_Damper", kMetaSetting);
    transfer.Transfer(m_MinDistance, "m_MinDistance", kMetaSetting);
    transfer.Transfer(m_MaxDistance, "m_MaxDistance", kMetaSetting);
    TransferBreakLimits(transfer);
}
IMPLEMENT_ENGINE_FIELDS(SpringJoint)

PhysicsKit::JointDescription SpringJoint::Describe() const {
    PhysicsKit::JointDescription description;
    const auto [minimum, maximum] = std::minmax(m_MinDistance, m_MaxDistance);
    description.distance = {minimum, maximum, m_Spring, m_Damper};
    return description;
}

}  // namespace Orvel
