#pragma once

#include "Runtime/Dynamics/Joint.h"
#include "Runtime/Dynamics/JointSettings.h"

namespace Orvel {

// A shoulder or a hip: it twists about its axis and swings about two others, each within limits.
class CharacterJoint : public Joint {
    ENGINE_CLASS(CharacterJoint, Joint, 144)
    ENGINE_FIELDS

    using Joint::Joint;

    void CheckConsistency() override;

    const Vector3f& GetSwingAxis() const { return m_SwingAxis; }
    void SetSwingAxis(const Vector3f& axis) { Set(m_SwingAxis, axis, kAxes); }
    const SoftJointLimit& GetLowTwistLimit() const { return m_LowTwistLimit; }
    void SetLowTwistLimit(const SoftJointLimit& limit) { Set(m_LowTwistLimit, limit); }
    const SoftJointLimit& GetHighTwistLimit() const { return m_HighTwistLimit; }
    void SetHighTwistLimit(const SoftJointLimit& limit) { Set(m_HighTwistLimit, limit); }
    // Symmetric limits about the swing axis and about the third axis.
    const SoftJointLimit& GetSwing1Limit() const { return m_Swing1Limit; }
    void SetSwing1Limit(const SoftJointLimit& limit) { Set(m_Swing1Limit, limit); }
    const SoftJointLimit& GetSwing2Limit() const { return m_Swing2Limit; }
    void SetSwing2Limit(const SoftJointLimit& limit) { Set(m_Swing2Limit, limit); }

    // Only stored for scripts: the joint's drive is always off.
    const Quaternionf& GetTargetRotation() const { return m_TargetRotation; }
    void SetTargetRotation(const Quaternionf& rotation);
    const Vector3f& GetTargetAngularVelocity() const { return m_TargetAngularVelocity; }
    void SetTargetAngularVelocity(const Vector3f& velocity) { m_TargetAngularVelocity = velocity; }
    const JointDrive& GetRotationDrive() const { return m_RotationDrive; }
    void SetRotationDrive(const JointDrive& drive) { m_RotationDrive = drive; }

 protected:
    PhysicsKit::JointDescription Describe() const override;
    void CreateKitJoint() override;
    WorldFrame CalculateWorldFrame() const override;

 private:
    Vector3f m_SwingAxis = Vector3f::yAxis;
    SoftJointLimit m_LowTwistLimit{.limit = -20};
    SoftJointLimit m_HighTwistLimit{.limit = 70};
    SoftJointLimit m_Swing1Limit{.limit = 40};
    SoftJointLimit m_Swing2Limit;
    Quaternionf m_TargetRotation = Quaternionf::identity;
    Vector3f m_TargetAngularVelocity;
    JointDrive m_RotationDrive{.positionSpring = 50, .positionDamper = 5, .maximumForce = 20};
};

}  // namespace Orvel
