#pragma once

#include "Runtime/Dynamics/Joint.h"

namespace Orvel {

// A spring that keeps the anchors between two distances. Negative settings are stored but take no effect.
class SpringJoint : public Joint {
    ENGINE_CLASS(SpringJoint, Joint, 145)
    ENGINE_FIELDS

    using Joint::Joint;

    // The two distances may be given in either order.
    float GetMinDistance() const { return m_MinDistance; }
    void SetMinDistance(float distance) { Set(m_MinDistance, distance); }
    float GetMaxDistance() const { return m_MaxDistance; }
    void SetMaxDistance(float distance) { Set(m_MaxDistance, distance); }
    float GetSpring() const { return m_Spring; }
    void SetSpring(float spring) { Set(m_Spring, spring); }
    float GetDamper() const { return m_Damper; }
    void SetDamper(float damper) { Set(m_Damper, damper); }

 protected:
    PhysicsKit::JointDescription Describe() const override;

 private:
    // Metres, newtons per metre, and newton seconds per metre.
    float m_MinDistance = 0;
    float m_MaxDistance = 0.5f;
    float m_Spring = 2;
    float m_Damper = 0.2f;
};

}  // namespace Orvel
