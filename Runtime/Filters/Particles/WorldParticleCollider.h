#pragma once

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Filters/Particles/ParticleData.h"

class Collider;

// Makes the particles of its game object bounce off colliders.
class WorldParticleCollider : public Component {
    ENGINE_CLASS(WorldParticleCollider, Component, 76)
    ENGINE_FIELDS

    using Component::Component;

    // Called by the emitter once per frame, after the particles have moved.
    void Update(Particles& particles, ParticleEmitterInfo& info);

 private:
    void SendCollisionMessages(Collider& other);

    float m_BounceFactor = 0.5f;      // the fraction of the velocity that remains
    float m_CollisionEnergyLoss = 0;  // seconds of life
    BitField m_CollidesWith{0xFFFFFFFF};
    bool m_SendCollisionMessage = false;
    float m_MinKillVelocity = 0;  // particles that are slower after a bounce die
};
