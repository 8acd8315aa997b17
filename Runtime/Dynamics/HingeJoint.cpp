#include "Runtime/Dynamics/HingeJoint.h"

#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(HingeJoint)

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

PhysicsKit::JointSettings HingeJoint::MakeSettings() const {
    PhysicsKit::JointSettings settings;
    for (int axis = 0; axis < 3; ++axis)
        settings.linear[axis].freedom = settings.angular[axis].freedom = PhysicsKit::kLocked;
    PhysicsKit::JointAxis& hinge = settings.angular[0];
    hinge.freedom = m_UseLimits ? PhysicsKit::kLimited : PhysicsKit::kFree;
    hinge.low = m_Limits.min * kRadiansPerDegree;
    hinge.high = m_Limits.max * kRadiansPerDegree;
    hinge.lowBounce = m_Limits.minBounce;
    hinge.highBounce = m_Limits.maxBounce;
    if (hinge.high < hinge.low) {
        std::swap(hinge.low, hinge.high);
        std::swap(hinge.lowBounce, hinge.highBounce);
    }
    hinge.hasSpring = m_UseSpring;
    hinge.spring = m_Spring.spring;
    hinge.damper = m_Spring.damper;
    hinge.targetPosition = m_Spring.targetPosition * kRadiansPerDegree;
    hinge.hasMotor = m_UseMotor;
    hinge.targetVelocity = m_Motor.targetVelocity * kRadiansPerDegree;
    hinge.isMotorFree = m_Motor.freeSpin;
    hinge.maximumMotorForce = m_Motor.force;
    return settings;
}

float HingeJoint::GetAngle() const {
    return GetKitJoint() ? GetKitJoint()->GetTwist() / kRadiansPerDegree : 0;
}

float HingeJoint::GetVelocity() const {
    return GetKitJoint() ? GetKitJoint()->GetTwistVelocity() / kRadiansPerDegree : 0;
}

void HingeJoint::OnSettingChanged() {
    UpdateSettings();
    MarkChanged();
}

void HingeJoint::SetMotor(const JointMotor& motor) {
    m_Motor = motor;
    OnSettingChanged();
}

void HingeJoint::SetLimits(const JointLimits& limits) {
    m_Limits = limits;
    OnSettingChanged();
}

void HingeJoint::SetSpring(const JointSpring& spring) {
    m_Spring = spring;
    OnSettingChanged();
}

void HingeJoint::SetUseMotor(bool isUsed) {
    m_UseMotor = isUsed;
    OnSettingChanged();
}

void HingeJoint::SetUseLimits(bool isUsed) {
    m_UseLimits = isUsed;
    OnSettingChanged();
}

void HingeJoint::SetUseSpring(bool isUsed) {
    m_UseSpring = isUsed;
    OnSettingChanged();
}

}  // namespace Orvel
