#pragma once

#include <array>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Filters/Particles/Autodestruct.h"
#include "Runtime/Filters/Particles/ParticleData.h"

// Ages, moves, colours and grows the particles of its game object.
class ParticleAnimator : public Component {
    ENGINE_CLASS(ParticleAnimator, Component, 12)
    ENGINE_FIELDS

    using Component::Component;

    // One frame, called by the emitter.
    void Update(Particles& particles, ParticleEmitterInfo& info);
    // Whether the game object goes as soon as there are no particles.
    bool ShouldAutoDestruct(const ParticleEmitterInfo& info) const;

    // From birth to death.
    using KeyColors = std::array<ColorRGBA32, 5>;
    const KeyColors& GetColorAnimation() const { return m_ColorAnimation; }
    void SetColorAnimation(const KeyColors& colors) { m_ColorAnimation = colors; }

    bool GetAutodestruct() const { return m_Autodestruct != Autodestruct::kOff; }
    void SetAutodestruct(bool destroy) {
        m_Autodestruct = destroy ? Autodestruct::kArmed : Autodestruct::kOff;
    }

    bool doesAnimateColor = true;
    // Turn the velocity: axis times radians a second.
    Vector3f worldRotationAxis;
    Vector3f localRotationAxis;
    float sizeGrow = 0;  // by this part of itself in a second
    Vector3f rndForce;   // half the range of an acceleration along each axis
    Vector3f force;
    float damping = 1;  // what is left of the velocity after a second

 private:
    void AnimateParticles(float deltaTime, Particles& particles, ParticleEmitterInfo& info);
    ParticleEnergy TakeEnergyOfStep(float deltaTime);
    Vector3f GetRotationAxis(bool isWorldSpace) const;

    KeyColors m_ColorAnimation = {{{255, 255, 255, 10},
                                   {255, 255, 255, 180},
                                   {255, 255, 255, 255},
                                   {255, 255, 255, 180},
                                   {255, 255, 255, 10}}};
    bool m_StopSimulation = false;
    Autodestruct m_Autodestruct = Autodestruct::kOff;
    // Seconds too short for the particles to age by.
    float m_EnergyRemainder = 0;
};
