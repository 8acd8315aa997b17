#pragma once

#include "Runtime/Filters/Particles/ParticleEmitter.h"

// Particles start inside an ellipsoid, or in a shell under its surface.
class EllipsoidParticleEmitter : public ParticleEmitter {
    ENGINE_CLASS(EllipsoidParticleEmitter, ParticleEmitter, 15)
    ENGINE_FIELDS

    using ParticleEmitter::ParticleEmitter;

 private:
    void SetupParticles(const Vector3f& velocity, const Matrix3x3f& rotation, size_t firstIndex) override;

    Vector3f m_Ellipsoid = Vector3f::one;  // the radii
    float m_MinEmitterRange = 0;           // 0 fills the volume, 1 uses only the surface
};
