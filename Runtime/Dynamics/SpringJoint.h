#pragma once

#include "Runtime/Dynamics/Joint.h"

namespace Orvel {

// Keeps the anchors between two distances by a spring.
class SpringJoint : public Joint {
    ENGINE_CLASS(SpringJoint, Joint, 145)
    ENGINE_FIELDS

    using Joint::Joint;

    void ApplyDefaults() override;

    // The two distances may stand in either order.
    float GetMinDistance() const { return m_MinDistance; }
    void SetMinDistance(float distance);
    float GetMaxDistance() const { return m_MaxDistance; }
    void SetMaxDistance(float distance);
    float GetSpring() const { return m_Spring; }
    void SetSpring(float spring);
    float GetDamper() const { return m_Damper; }
    void SetDamper(float damper);

 protected:
    PhysicsKit::JointDescription Describe() const override;

 private:
    void SetValue(float& value, float newValue);

    float m_MinDistance = 0;
    float m_MaxDistance = 0.5f;
    float m_Spring = 2;
    float m_Damper = 0.2f;
};

}  // namespace Orvel
