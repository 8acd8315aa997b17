#include "Runtime/Dynamics/CharacterJoint.h"
#include "Runtime/Dynamics/ConfigurableJoint.h"
#include "Runtime/Dynamics/HingeJoint.h"
#include "Runtime/Dynamics/SpringJoint.h"
#include "Runtime/Export/Bind.h"

using Orvel::CharacterJoint;
using Orvel::ConfigurableJoint;
using Orvel::HingeJoint;
using Orvel::Joint;
using Orvel::SpringJoint;

// Binds the getter and the setter of one field of ConfigurableJoint::Settings.
template <ManagedName kGetterName, ManagedName kSetterName, auto kField>
static void BindSetting() {
    using Value = std::remove_cvref_t<decltype(ConfigurableJoint::Settings().*kField)>;
    Bind<kGetterName, [](const ConfigurableJoint& joint) { return joint.Get<kField>(); }>();
    Bind<kSetterName, [](ConfigurableJoint& joint, Value value) { joint.Set<kField>(value); }>();
}
#define BIND_SETTING(property, field)                           \
    BindSetting<"OrvelEngine.ConfigurableJoint::get_" property, \
                "OrvelEngine.ConfigurableJoint::set_" property, &ConfigurableJoint::Settings::field>()

static const InternalCalls s_JointCalls([] {
    Bind<"OrvelEngine.Joint::get_connectedBody", &Joint::GetConnectedBody>();
    Bind<"OrvelEngine.Joint::set_connectedBody", &Joint::SetConnectedBody>();
    Bind<"OrvelEngine.Joint::get_axis", &Joint::GetAxis>();
    Bind<"OrvelEngine.Joint::set_axis", &Joint::SetAxis>();
    Bind<"OrvelEngine.Joint::get_anchor", &Joint::GetAnchor>();
    Bind<"OrvelEngine.Joint::set_anchor", &Joint::SetAnchor>();
    Bind<"OrvelEngine.Joint::get_breakForce", &Joint::GetBreakForce>();
    Bind<"OrvelEngine.Joint::set_breakForce", &Joint::SetBreakForce>();
    Bind<"OrvelEngine.Joint::get_breakTorque", &Joint::GetBreakTorque>();
    Bind<"OrvelEngine.Joint::set_breakTorque", &Joint::SetBreakTorque>();

    Bind<"OrvelEngine.HingeJoint::get_motor", &HingeJoint::GetMotor>();
    Bind<"OrvelEngine.HingeJoint::set_motor", &HingeJoint::SetMotor>();
    Bind<"OrvelEngine.HingeJoint::get_limits", &HingeJoint::GetLimits>();
    Bind<"OrvelEngine.HingeJoint::set_limits", &HingeJoint::SetLimits>();
    Bind<"OrvelEngine.HingeJoint::get_spring", &HingeJoint::GetSpring>();
    Bind<"OrvelEngine.HingeJoint::set_spring", &HingeJoint::SetSpring>();
    Bind<"OrvelEngine.HingeJoint::get_useMotor", &HingeJoint::GetUseMotor>();
    Bind<"OrvelEngine.HingeJoint::set_useMotor", &HingeJoint::SetUseMotor>();
    Bind<"OrvelEngine.HingeJoint::get_useLimits", &HingeJoint::GetUseLimits>();
    Bind<"OrvelEngine.HingeJoint::set_useLimits", &HingeJoint::SetUseLimits>();
    Bind<"OrvelEngine.HingeJoint::get_useSpring", &HingeJoint::GetUseSpring>();
    Bind<"OrvelEngine.HingeJoint::set_useSpring", &HingeJoint::SetUseSpring>();
    Bind<"OrvelEngine.HingeJoint::get_velocity", &HingeJoint::GetVelocity>();
    Bind<"OrvelEngine.HingeJoint::get_angle", &HingeJoint::GetAngle>();

    Bind<"OrvelEngine.SpringJoint::get_spring", &SpringJoint::GetSpring>();
    Bind<"OrvelEngine.SpringJoint::set_spring", &SpringJoint::SetSpring>();
    Bind<"OrvelEngine.SpringJoint::get_damper", &SpringJoint::GetDamper>();
    Bind<"OrvelEngine.SpringJoint::set_damper", &SpringJoint::SetDamper>();
    Bind<"OrvelEngine.SpringJoint::get_minDistance", &SpringJoint::GetMinDistance>();
    Bind<"OrvelEngine.SpringJoint::set_minDistance", &SpringJoint::SetMinDistance>();
    Bind<"OrvelEngine.SpringJoint::get_maxDistance", &SpringJoint::GetMaxDistance>();
    Bind<"OrvelEngine.SpringJoint::set_maxDistance", &SpringJoint::SetMaxDistance>();

    Bind<"OrvelEngine.CharacterJoint::get_swingAxis", &CharacterJoint::GetSwingAxis>();
    Bind<"OrvelEngine.CharacterJoint::set_swingAxis", &CharacterJoint::SetSwingAxis>();
    Bind<"OrvelEngine.CharacterJoint::get_lowTwistLimit", &CharacterJoint::GetLowTwistLimit>();
    Bind<"OrvelEngine.CharacterJoint::set_lowTwistLimit", &CharacterJoint::SetLowTwistLimit>();
    Bind<"OrvelEngine.CharacterJoint::get_highTwistLimit", &CharacterJoint::GetHighTwistLimit>();
    Bind<"OrvelEngine.CharacterJoint::set_highTwistLimit", &CharacterJoint::SetHighTwistLimit>();
    Bind<"OrvelEngine.CharacterJoint::get_swing1Limit", &CharacterJoint::GetSwing1Limit>();
    Bind<"OrvelEngine.CharacterJoint::set_swing1Limit", &CharacterJoint::SetSwing1Limit>();
    Bind<"OrvelEngine.CharacterJoint::get_swing2Limit", &CharacterJoint::GetSwing2Limit>();
    Bind<"OrvelEngine.CharacterJoint::set_swing2Limit", &CharacterJoint::SetSwing2Limit>();
    Bind<"OrvelEngine.CharacterJoint::get_targetRotation", &CharacterJoint::GetTargetRotation>();
    Bind<"OrvelEngine.CharacterJoint::set_targetRotation", &CharacterJoint::SetTargetRotation>();
    Bind<"OrvelEngine.CharacterJoint::get_targetAngularVelocity",
         &CharacterJoint::GetTargetAngularVelocity>();
    Bind<"OrvelEngine.CharacterJoint::set_targetAngularVelocity",
         &CharacterJoint::SetTargetAngularVelocity>();
    Bind<"OrvelEngine.CharacterJoint::get_rotationDrive", &CharacterJoint::GetRotationDrive>();
    Bind<"OrvelEngine.CharacterJoint::set_rotationDrive", &CharacterJoint::SetRotationDrive>();

    Bind<"OrvelEngine.ConfigurableJoint::get_secondaryAxis", &ConfigurableJoint::GetSecondaryAxis>();
    Bind<"OrvelEngine.ConfigurableJoint::set_secondaryAxis", &ConfigurableJoint::SetSecondaryAxis>();
    Bind<"OrvelEngine.ConfigurableJoint::get_configuredInWorldSpace",
         &ConfigurableJoint::GetConfiguredInWorldSpace>();
    Bind<"OrvelEngine.ConfigurableJoint::set_configuredInWorldSpace",
         &ConfigurableJoint::SetConfiguredInWorldSpace>();
    BIND_SETTING("xMotion", m_XMotion);
    BIND_SETTING("yMotion", m_YMotion);
    BIND_SETTING("zMotion", m_ZMotion);
    BIND_SETTING("angularXMotion", m_AngularXMotion);
    BIND_SETTING("angularYMotion", m_AngularYMotion);
    BIND_SETTING("angularZMotion", m_AngularZMotion);
    BIND_SETTING("linearLimit", m_LinearLimit);
    BIND_SETTING("lowAngularXLimit", m_LowAngularXLimit);
    BIND_SETTING("highAngularXLimit", m_HighAngularXLimit);
    BIND_SETTING("angularYLimit", m_AngularYLimit);
    BIND_SETTING("angularZLimit", m_AngularZLimit);
    BIND_SETTING("targetPosition", m_TargetPosition);
    BIND_SETTING("targetVelocity", m_TargetVelocity);
    BIND_SETTING("xDrive", m_XDrive);
    BIND_SETTING("yDrive", m_YDrive);
    BIND_SETTING("zDrive", m_ZDrive);
    BIND_SETTING("targetRotation", m_TargetRotation);
    BIND_SETTING("targetAngularVelocity", m_TargetAngularVelocity);
    BIND_SETTING("rotationDriveMode", m_RotationDriveMode);
    BIND_SETTING("angularXDrive", m_AngularXDrive);
    BIND_SETTING("angularYZDrive", m_AngularYZDrive);
    BIND_SETTING("slerpDrive", m_SlerpDrive);
    BIND_SETTING("projectionMode", m_ProjectionMode);
    BIND_SETTING("projectionDistance", m_ProjectionDistance);
    BIND_SETTING("projectionAngle", m_ProjectionAngle);
});
