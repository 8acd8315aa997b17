#pragma once

#include "Runtime/Dynamics/Joint.h"

namespace Orvel {

// A spring that keeps the anchors between two distances. Negative settings are stored but take no effect.
class SpringJoint : public Joint {
    ENGINE_CLASS(SpringJoint, Joint, 145)
    ENGINE_FIELDS

    using Joint::Joint;

    void ApplyDefaults() override;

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
    static constexpr float kDefaultMaxDistance = 0.5f;
    static constexpr float kDefaultSpring = 2;
    static constexpr float kDefaultDamper = 0.2f;

    float m_MinDistance = 0;
    float m_MaxDistance = kDefaultMaxDistance;
    float m_Spring = kDefaultSpring;
    float m_Damper = kDefaultDamper;
};

}  // namespace Orvel
