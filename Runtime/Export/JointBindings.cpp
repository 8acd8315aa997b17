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
    BindProperty<"OrvelEngine.Joint", "connectedBody", &Joint::GetConnectedBody, &Joint::SetConnectedBody>();
    BindProperty<"OrvelEngine.Joint", "axis", &Joint::GetAxis, &Joint::SetAxis>();
    BindProperty<"OrvelEngine.Joint", "anchor", &Joint::GetAnchor, &Joint::SetAnchor>();
    BindProperty<"OrvelEngine.Joint", "breakForce", &Joint::GetBreakForce, &Joint::SetBreakForce>();
    BindProperty<"OrvelEngine.Joint", "breakTorque", &Joint::GetBreakTorque, &Joint::SetBreakTorque>();

    BindProperty<"OrvelEngine.HingeJoint", "motor", &HingeJoint::GetMotor, &HingeJoint::SetMotor>();
    BindProperty<"OrvelEngine.HingeJoint", "limits", &HingeJoint::GetLimits, &HingeJoint::SetLimits>();
    BindProperty<"OrvelEngine.HingeJoint", "spring", &HingeJoint::GetSpring, &HingeJoint::SetSpring>();
    BindProperty<"OrvelEngine.HingeJoint", "useMotor", &HingeJoint::GetUseMotor, &HingeJoint::SetUseMotor>();
    BindProperty<"OrvelEngine.HingeJoint", "useLimits", &HingeJoint::GetUseLimits,
                 &HingeJoint::SetUseLimits>();
    BindProperty<"OrvelEngine.HingeJoint", "useSpring", &HingeJoint::GetUseSpring,
                 &HingeJoint::SetUseSpring>();
    Bind<"OrvelEngine.HingeJoint::get_velocity", &HingeJoint::GetVelocity>();
    Bind<"OrvelEngine.HingeJoint::get_angle", &HingeJoint::GetAngle>();

    BindProperty<"OrvelEngine.SpringJoint", "spring", &SpringJoint::GetSpring, &SpringJoint::SetSpring>();
    BindProperty<"OrvelEngine.SpringJoint", "damper", &SpringJoint::GetDamper, &SpringJoint::SetDamper>();
    BindProperty<"OrvelEngine.SpringJoint", "minDistance", &SpringJoint::GetMinDistance,
                 &SpringJoint::SetMinDistance>();
    BindProperty<"OrvelEngine.SpringJoint", "maxDistance", &SpringJoint::GetMaxDistance,
                 &SpringJoint::SetMaxDistance>();

    BindProperty<"OrvelEngine.CharacterJoint", "swingAxis", &CharacterJoint::GetSwingAxis,
                 &CharacterJoint::SetSwingAxis>();
    BindProperty<"OrvelEngine.CharacterJoint", "lowTwistLimit", &CharacterJoint::GetLowTwistLimit,
                 &CharacterJoint::SetLowTwistLimit>();
    BindProperty<"OrvelEngine.CharacterJoint", "highTwistLimit", &CharacterJoint::GetHighTwistLimit,
                 &CharacterJoint::SetHighTwistLimit>();
    BindProperty<"OrvelEngine.CharacterJoint", "swing1Limit", &CharacterJoint::GetSwing1Limit,
                 &CharacterJoint::SetSwing1Limit>();
    BindProperty<"OrvelEngine.CharacterJoint", "swing2Limit", &CharacterJoint::GetSwing2Limit,
                 &CharacterJoint::SetSwing2Limit>();
    BindProperty<"OrvelEngine.CharacterJoint", "targetRotation", &CharacterJoint::GetTargetRotation,
                 &CharacterJoint::SetTargetRotation>();
    BindProperty<"OrvelEngine.CharacterJoint", "targetAngularVelocity",
                 &CharacterJoint::GetTargetAngularVelocity, &CharacterJoint::SetTargetAngularVelocity>();
    BindProperty<"OrvelEngine.CharacterJoint", "rotationDrive", &CharacterJoint::GetRotationDrive,
                 &CharacterJoint::SetRotationDrive>();

    BindProperty<"OrvelEngine.ConfigurableJoint", "secondaryAxis", &ConfigurableJoint::GetSecondaryAxis,
                 &ConfigurableJoint::SetSecondaryAxis>();
    BindProperty<"OrvelEngine.ConfigurableJoint", "configuredInWorldSpace",
                 &ConfigurableJoint::GetConfiguredInWorldSpace,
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
