#include "Runtime/Dynamics/HingeJoint.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/Dynamics/JointLimitAxis.h"
#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(HingeJoint)
ALLOW_MULTIPLE_COMPONENTS(HingeJoint)

template <class Context>
void HingeJoint::Transfer(Context& transfer) {
    TransferConnection(transfer);
    TransferAnchorAndAxis(transfer);
    transfer.Transfer(m_UseSpring, "m_UseSpring");
    transfer.Align();
    transfer.Transfer(m_Spring, "m_Spring");
    transfer.Transfer(m_UseMotor, "m_UseMotor");
    transfer.Align();
    transfer.Transfer(m_Motor, "m_Motor");
    transfer.Transfer(m_UseLimits, "m_UseLimits");
    transfer.Align();
    transfer.Transfer(m_Limits, "m_Limits");
    TransferBreakLimits(transfer);
}
IMPLEMENT_ENGINE_FIELDS(HingeJoint)

PhysicsKit::JointDescription HingeJoint::Describe() const {
    auto description = PhysicsKit::JointDescription::AllLocked();
    PhysicsKit::JointAxis& hinge = description.angular[0];
    hinge.freedom = m_UseLimits ? PhysicsKit::kLimited : PhysicsKit::kFree;
    SetAxisLimits(hinge, {m_Limits.min, m_Limits.minBounce}, {m_Limits.max, m_Limits.maxBounce},
                  kRadiansPerDegree);
    if (m_UseSpring)
        hinge.spring = {m_Spring.spring, m_Spring.damper, m_Spring.targetPosition * kRadiansPerDegree};
    if (m_UseMotor)
        hinge.motor = {m_Motor.targetVelocity * kRadiansPerDegree, m_Motor.force, m_Motor.freeSpin};
    return description;
}

float HingeJoint::GetAngle() const {
    return GetKitJoint() ? GetKitJoint()->GetTwist() / kRadiansPerDegree : 0;
}

float HingeJoint::GetVelocity() const {
    return GetKitJoint() ? GetKitJoint()->GetTwistVelocity() / kRadiansPerDegree : 0;
}

}  // namespace Orvel
