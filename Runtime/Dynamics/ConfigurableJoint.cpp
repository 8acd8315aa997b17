#include "Runtime/Dynamics/ConfigurableJoint.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/JointLimitAxis.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(ConfigurableJoint)
ALLOW_MULTIPLE_COMPONENTS(ConfigurableJoint)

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

Joint::WorldFrame ConfigurableJoint::CalculateWorldFrame() const {
    const Transform& transform = GetTransform();
    const auto getDirection = [&](const Vector3f& axis) {
        return m_ConfiguredInWorldSpace ? axis : transform.TransformDirection(axis);
    };
    return {transform.TransformPoint(m_Anchor), getDirection(GetUsableAxis()), getDirection(m_SecondaryAxis)};
}

// A drive to a position is a spring, whose damper works towards the target velocity if that is asked for too.
// A drive to a velocity alone is a motor.
static void SetDrive(PhysicsKit::JointAxis& axis, const JointDrive& drive, float position, float velocity) {
    const bool drivesVelocity = (drive.mode & kDriveVelocity) != 0;
    if ((drive.mode & kDrivePosition) && (drive.positionSpring > 0 || drive.positionDamper > 0)) {
        axis.spring = {drive.positionSpring, drive.positionDamper, position, drivesVelocity ? velocity : 0,
                       drive.maximumForce};
    } else if (drivesVelocity) {
        axis.motor = {velocity, drive.maximumForce};
    }
}

PhysicsKit::JointDescription ConfigurableJoint::Describe() const {
    const Settings& s = m_Settings;
    PhysicsKit::JointDescription description;
    description.targetRotation = QuaternionNormalize(s.m_TargetRotation);
    description.drivesAlongShortestArc = s.m_RotationDriveMode != kDriveTwistAndSwing;
    const Freedom linearMotions[] = {s.m_XMotion, s.m_YMotion, s.m_ZMotion};
    const Freedom angularMotions[] = {s.m_AngularXMotion, s.m_AngularYMotion, s.m_AngularZMotion};
    const JointDrive linearDrives[] = {s.m_XDrive, s.m_YDrive, s.m_ZDrive};
    const JointDrive angularDrives[] = {s.m_AngularXDrive, s.m_AngularYZDrive, s.m_AngularYZDrive};
    for (int axis = 0; axis < 3; ++axis) {
        PhysicsKit::JointAxis &linear = description.linear[axis], &angular = description.angular[axis];
        linear.freedom = linearMotions[axis];
        angular.freedom = angularMotions[axis];
        SetSymmetricLimit(linear, s.m_LinearLimit, 1);
        SetDrive(linear, linearDrives[axis], s.m_TargetPosition[axis], s.m_TargetVelocity[axis]);
        SetDrive(angular, description.drivesAlongShortestArc ? s.m_SlerpDrive : angularDrives[axis], 0,
                 s.m_TargetAngularVelocity[axis]);
    }
    SetAxisLimits(description.angular[0], s.m_LowAngularXLimit, s.m_HighAngularXLimit, kRadiansPerDegree);
    SetSymmetricLimit(description.angular[1], s.m_AngularYLimit, kRadiansPerDegree);
    SetSymmetricLimit(description.angular[2], s.m_AngularZLimit, kRadiansPerDegree);
    if (s.m_ProjectionMode != kProjectNothing) {
        description.projectionDistance = s.m_ProjectionDistance;
        description.projectionAngle = s.m_ProjectionAngle * kRadiansPerDegree;
    }
    return description;
}

void ConfigurableJoint::SetConfiguredInWorldSpace(bool isInWorldSpace) {
    m_ConfiguredInWorldSpace = isInWorldSpace;
    ReleaseKitJoint();
    if (IsGameObjectActive()) CreateKitJoint();
    MarkChanged();
}

}  // namespace Orvel
