#include "Runtime/Dynamics/CharacterJoint.h"

#include <algorithm>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/JointLimitAxis.h"
#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(CharacterJoint)
ALLOW_MULTIPLE_COMPONENTS(CharacterJoint)

// Degrees.
constexpr float kLargestLimit = 180;

template <class Context>
void CharacterJoint::Transfer(Context& transfer) {
    TransferConnection(transfer);
    TransferAnchorAndAxis(transfer);
    transfer.Transfer(m_SwingAxis, "m_SwingAxis");
    transfer.Transfer(m_LowTwistLimit, "m_LowTwistLimit");
    transfer.Transfer(m_HighTwistLimit, "m_HighTwistLimit");
    transfer.Transfer(m_Swing1Limit, "m_Swing1Limit");
    transfer.Transfer(m_Swing2Limit, "m_Swing2Limit");
    TransferBreakLimits(transfer);
}
IMPLEMENT_ENGINE_FIELDS(CharacterJoint)

void CharacterJoint::CheckConsistency() {
    Super::CheckConsistency();
    for (SoftJointLimit* limit : {&m_LowTwistLimit, &m_HighTwistLimit})
        limit->limit = std::clamp(limit->limit, -kLargestLimit, kLargestLimit);
    for (SoftJointLimit* limit : {&m_Swing1Limit, &m_Swing2Limit})
        limit->limit = std::clamp(limit->limit, 0.0f, kLargestLimit);
}

Joint::WorldFrame CharacterJoint::CalculateWorldFrame() const {
    const Transform& transform = GetTransform();
    return {transform.TransformPoint(m_Anchor), transform.TransformDirection(GetUsableAxis()),
            transform.TransformDirection(m_SwingAxis)};
}

PhysicsKit::JointDescription CharacterJoint::Describe() const {
    auto description = PhysicsKit::JointDescription::AllLocked();
    for (PhysicsKit::JointAxis& axis : description.angular) axis.freedom = PhysicsKit::kLimited;
    SetAxisLimits(description.angular[0], m_LowTwistLimit, m_HighTwistLimit, kRadiansPerDegree);
    SetSymmetricLimit(description.angular[1], m_Swing1Limit, kRadiansPerDegree);
    SetSymmetricLimit(description.angular[2], m_Swing2Limit, kRadiansPerDegree);
    return description;
}

void CharacterJoint::CreateKitJoint() {
    Super::CreateKitJoint();
    if (GetKitJoint()) m_TargetRotation = GetTransform().GetRotation();
}

void CharacterJoint::SetTargetRotation(const Quaternionf& rotation) {
    if (GetKitJoint()) m_TargetRotation = QuaternionNormalize(rotation);
}

}  // namespace Orvel
