#pragma once

#include "Runtime/Filters/Particles/ParticleData.h"
#include "Runtime/Math/Matrix4x4.h"

class ParticleRenderer;

struct ParticleVertex {
    Vector3f position;  // in camera space
    Vector3f normal;
    ColorRGBA32 color;
    float u, v;
};

// A camera as the particles see it, in their space.
struct ParticleView {
    Matrix4x4f toCamera;
    Vector3f cameraVelocity;
    Vector3f cameraForward;
    // How wide a particle may be, and how much wider for each unit of distance from the camera.
    float sizeLimit = 0;
    float sizeLimitPerDistance = 0;

    float GetSizeLimit(float z) const { return sizeLimit - z * sizeLimitPerDistance; }
};

// Brings the furthest to the front.
void SortParticlesBackToFront(Particles& particles, const Matrix4x4f& toCamera);

// Makes four vertices a particle, clockwise from the upper left. `maxEnergy` is the seconds that a particle
// lives at most.
void BuildParticleQuads(const Particles& particles, const ParticleView& view,
                        const ParticleRenderer& renderer, float maxEnergy, ParticleVertex* vertices);
