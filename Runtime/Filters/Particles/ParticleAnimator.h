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

    // Called by the emitter once per frame.
    void Update(Particles& particles, ParticleEmitterInfo& info);
    // Whether the game object is destroyed as soon as there are no particles.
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
    // Rotate the velocity: the axis times radians per second.
    Vector3f worldRotationAxis;
    Vector3f localRotationAxis;
    float sizeGrow = 0;  // relative growth per second
    Vector3f rndForce;   // half the range of an acceleration along each axis
    Vector3f force;
    float damping = 1;  // the fraction of the velocity left after a second

 private:
    void AnimateParticles(float deltaTime, Particles& particles, ParticleEmitterInfo& info);
    ParticleEnergy TakeEnergyOfStep(float deltaTime);
    Vector3f GetRotationAxis(bool isWorldSpace) const;

    KeyColors m_ColorAnimation = {
        {{255, 255, 255, 10}, {255, 255, 255, 180}, kOpaqueWhite, {255, 255, 255, 180}, {255, 255, 255, 10}}};
    bool m_StopSimulation = false;
    Autodestruct m_Autodestruct = Autodestruct::kOff;
    // Elapsed seconds below one energy unit, carried to the next frame.
    float m_EnergyRemainder = 0;
};
