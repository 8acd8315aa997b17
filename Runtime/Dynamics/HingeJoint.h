#pragma once

#include "Runtime/Dynamics/Joint.h"
#include "Runtime/Dynamics/JointSettings.h"

namespace Orvel {

// Turns about one axis, like a door.
class HingeJoint : public Joint {
    ENGINE_CLASS(HingeJoint, Joint, 59)
    ENGINE_FIELDS

    using Joint::Joint;

    // The three records are kept whether or not they are enabled.
    const JointMotor& GetMotor() const { return m_Motor; }
    void SetMotor(const JointMotor& motor) { Set(m_Motor, motor); }
    const JointLimits& GetLimits() const { return m_Limits; }
    void SetLimits(const JointLimits& limits) { Set(m_Limits, limits); }
    const JointSpring& GetSpring() const { return m_Spring; }
    void SetSpring(const JointSpring& spring) { Set(m_Spring, spring); }
    bool GetUseMotor() const { return m_UseMotor; }
    void SetUseMotor(bool isUsed) { Set(m_UseMotor, isUsed); }
    bool GetUseLimits() const { return m_UseLimits; }
    void SetUseLimits(bool isUsed) { Set(m_UseLimits, isUsed); }
    bool GetUseSpring() const { return m_UseSpring; }
    void SetUseSpring(bool isUsed) { Set(m_UseSpring, isUsed); }

    // In degrees from the rest pose, and degrees per second; 0 while the game object is inactive.
    float GetAngle() const;
    float GetVelocity() const;

 protected:
    PhysicsKit::JointDescription Describe() const override;
    bool IsOwnEndFirst() const override { return false; }

 private:
    JointLimits m_Limits;
    JointSpring m_Spring;
    JointMotor m_Motor;
    bool m_UseLimits = false;
    bool m_UseMotor = false;
    bool m_UseSpring = false;
};

}  // namespace Orvel
