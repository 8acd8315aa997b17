#pragma once

#include "Runtime/Dynamics/Joint.h"
#include "Runtime/Dynamics/JointSettings.h"

namespace Orvel {

// A joint in which each of the six degrees of freedom is locked, limited or free, and may be driven. Its x
// axis is the joint's axis, and y the secondary axis. Targets and limits describe the connected body relative
// to this one, or the reverse if the joint is configured in world space.
class ConfigurableJoint : public Joint {
    ENGINE_CLASS(ConfigurableJoint, Joint, 153)
    ENGINE_FIELDS

    using Joint::Joint;

    using Freedom = PhysicsKit::Freedom;
    // Any other value of these two acts like the second.
    enum RotationDriveMode : int32_t { kDriveTwistAndSwing = 0, kDriveSlerp = 1 };
    enum ProjectionMode : int32_t { kProjectNothing = 0, kProjectPositionAndRotation = 1 };

    // The fields that scripts set one by one.
    struct Settings {
        Freedom m_XMotion = PhysicsKit::kFree;
        Freedom m_YMotion = PhysicsKit::kFree;
        Freedom m_ZMotion = PhysicsKit::kFree;
        Freedom m_AngularXMotion = PhysicsKit::kFree;
        Freedom m_AngularYMotion = PhysicsKit::kFree;
        Freedom m_AngularZMotion = PhysicsKit::kFree;
        // One distance for all limited linear axes. The other limits are in degrees.
        SoftJointLimit m_LinearLimit;
        SoftJointLimit m_LowAngularXLimit;
        SoftJointLimit m_HighAngularXLimit;
        SoftJointLimit m_AngularYLimit;
        SoftJointLimit m_AngularZLimit;
        Vector3f m_TargetPosition;
        Vector3f m_TargetVelocity;
        JointDrive m_XDrive;
        JointDrive m_YDrive;
        JointDrive m_ZDrive;
        Quaternionf m_TargetRotation = Quaternionf::identity;
        Vector3f m_TargetAngularVelocity;
        RotationDriveMode m_RotationDriveMode = kDriveTwistAndSwing;
        JointDrive m_AngularXDrive;
        JointDrive m_AngularYZDrive;
        JointDrive m_SlerpDrive;
        ProjectionMode m_ProjectionMode = kProjectNothing;
        float m_ProjectionDistance = 0.1f;
        float m_ProjectionAngle = 5;
    };

    template <auto kField>
    auto Get() const {
        return m_Settings.*kField;
    }
    template <auto kField, class T>
    void Set(const T& value) {
        Joint::Set(m_Settings.*kField, value);
    }

    const Vector3f& GetSecondaryAxis() const { return m_SecondaryAxis; }
    void SetSecondaryAxis(const Vector3f& axis) { Joint::Set(m_SecondaryAxis, axis, kAxes); }
    // If set, both axes are world-space directions.
    bool GetConfiguredInWorldSpace() const { return m_ConfiguredInWorldSpace; }
    void SetConfiguredInWorldSpace(bool isInWorldSpace);

 protected:
    PhysicsKit::JointDescription Describe() const override;
    WorldFrame CalculateWorldFrame() const override;
    bool IsOwnEndFirst() const override { return !m_ConfiguredInWorldSpace; }

 private:
    Vector3f m_SecondaryAxis = Vector3f::yAxis;
    Settings m_Settings;
    bool m_ConfiguredInWorldSpace = false;
};

}  // namespace Orvel
