#include "Runtime/Dynamics/ConfigurableJoint.h"

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/JointLimitAxis.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(ConfigurableJoint)

template <class Context>
void ConfigurableJoint::Transfer(Context& transfer) {
    TransferConnection(transfer);
    TransferAnchorAndAxis(transfer);
    transfer.Transfer(m_SecondaryAxis, "m_SecondaryAxis");
    Settings& s = m_Settings;
    transfer.Transfer(s.m_XMotion, "m_XMotion");
    transfer.Transfer(s.m_YMotion, "m_YMotion");
    transfer.Transfer(s.m_ZMotion, "m_ZMotion");
    transfer.Transfer(s.m_AngularXMotion, "m_AngularXMotion");
    transfer.Transfer(s.m_AngularYMotion, "m_AngularYMotion");
    transfer.Transfer(s.m_AngularZMotion, "m_AngularZMotion");
    transfer.Transfer(s.m_LinearLimit, "m_LinearLimit");
    transfer.Transfer(s.m_LowAngularXLimit, "m_LowAngularXLimit");
    transfer.Transfer(s.m_HighAngularXLimit, "m_HighAngularXLimit");
    transfer.Transfer(s.m_AngularYLimit, "m_AngularYLimit");
    transfer.Transfer(s.m_AngularZLimit, "m_AngularZLimit");
    transfer.Transfer(s.m_TargetPosition, "m_TargetPosition");
    transfer.Transfer(s.m_TargetVelocity, "m_TargetVelocity");
    transfer.Transfer(s.m_XDrive, "m_XDrive");
    transfer.Transfer(s.m_YDrive, "m_YDrive");
    transfer.Transfer(s.m_ZDrive, "m_ZDrive");
    transfer.Transfer(s.m_TargetRotation, "m_TargetRotation");
    transfer.Transfer(s.m_TargetAngularVelocity, "m_TargetAngularVelocity");
    transfer.Transfer(s.m_RotationDriveMode, "m_RotationDriveMode");
    transfer.Transfer(s.m_AngularXDrive, "m_AngularXDrive");
    transfer.Transfer(s.m_AngularYZDrive, "m_AngularYZDrive");
    transfer.Transfer(s.m_SlerpDrive, "m_SlerpDrive");
    transfer.Transfer(s.m_ProjectionMode, "m_ProjectionMode");
    transfer.Transfer(s.m_ProjectionDistance, "m_ProjectionDistance");
    transfer.Transfer(s.m_ProjectionAngle, "m_ProjectionAngle");
    transfer.Transfer(m_ConfiguredInWorldSpace, "m_ConfiguredInWorldSpace");
    transfer.Align();
    TransferBreakLimits(transfer);
}
IMPLEMENT_ENGINE_FIELDS(ConfigurableJoint)

void ConfigurableJoint::ApplyDefaults() {
    Super::ApplyDefaults();
    m_SecondaryAxis = Vector3f::yAxis;
    m_Settings = {};
}

Joint::WorldFrame ConfigurableJoint::CalculateWorldFrame() const {
    const Transform& transform = GetTransform();
    const auto getDirection = [&](const Vector3f& axis) {
        return m_ConfiguredInWorldSpace ? axis : transform.TransformDirection(axis);
    };
    WorldFrame frame{transform.TransformPoint(m_Anchor), getDirection(GetUsableAxis()),
                     getDirection(m_SecondaryAxis)};
    OrthoNormalize(frame.axis, frame.normal);
    return frame;
}

static void SetDrive(PhysicsKit::JointAxis& axis, const JointDrive& drive, float position, float velocity) {
    axis.hasSpring = (drive.mode & kDrivePosition) != 0;
    axis.spring = drive.positionSpring;
    axis.damper = drive.positionDamper;
    axis.targetPosition = position;
    axis.hasMotor = (drive.mode & kDriveVelocity) != 0;
    axis.targetVelocity = velocity;
    axis.maximumForce = axis.maximumMotorForce = drive.maximumForce;
}

PhysicsKit::JointSettings ConfigurableJoint::MakeSettings() const {
    const Settings& s = m_Settings;
    PhysicsKit::JointSettings settings;
    const int32_t motions[] = {s.m_XMotion,        s.m_YMotion,        s.m_ZMotion,
                               s.m_AngularXMotion, s.m_AngularYMotion, s.m_AngularZMotion};
    const JointDrive linearDrives[] = {s.m_XDrive, s.m_YDrive, s.m_ZDrive};
    const bool isSlerp = s.m_RotationDriveMode != 0;
    const JointDrive angularDrives[] = {isSlerp ? s.m_SlerpDrive : s.m_AngularXDrive,
                                        isSlerp ? s.m_SlerpDrive : s.m_AngularYZDrive,
                                        isSlerp ? s.m_SlerpDrive : s.m_AngularYZDrive};
    Vector3f targetAngles;
    float targetAngle;
    QuaternionToAxisAngle(QuaternionNormalize(s.m_TargetRotation), targetAngles, targetAngle);
    targetAngles *= std::remainder(targetAngle, 2 * kPI);
    for (int axis = 0; axis < 3; ++axis) {
        settings.linear[axis].freedom = motions[axis];
        settings.angular[axis].freedom = motions[axis + 3];
        SetSymmetricLimit(settings.linear[axis], s.m_LinearLimit, 1);
        SetDrive(settings.linear[axis], linearDrives[axis], s.m_TargetPosition[axis],
                 s.m_TargetVelocity[axis]);
        SetDrive(settings.angular[axis], angularDrives[axis], targetAngles[axis],
                 s.m_TargetAngularVelocity[axis]);
    }
    SetLimits(settings.angular[0], s.m_LowAngularXLimit, s.m_HighAngularXLimit, kRadiansPerDegree);
    SetSymmetricLimit(settings.angular[1], s.m_AngularYLimit, kRadiansPerDegree);
    SetSymmetricLimit(settings.angular[2], s.m_AngularZLimit, kRadiansPerDegree);
    if (s.m_ProjectionMode != 0) {
        settings.projectionDistance = s.m_ProjectionDistance;
        settings.projectionAngle = s.m_ProjectionAngle * kRadiansPerDegree;
    }
    return settings;
}

void ConfigurableJoint::SetSecondaryAxis(const Vector3f& axis) {
    m_SecondaryAxis = axis;
    UpdateFrames(kAxes);
    MarkChanged();
}

void ConfigurableJoint::SetConfiguredInWorldSpace(bool isInWorldSpace) {
    m_ConfiguredInWorldSpace = isInWorldSpace;
    ReleaseKitJoint();
    if (IsGameObjectActive()) CreateKitJoint();
    MarkChanged();
}

}  // namespace Orvel
