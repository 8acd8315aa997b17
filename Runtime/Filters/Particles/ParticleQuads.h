#pragma once

#include <cmath>

#include "Runtime/Filters/Particles/ParticleData.h"
#include "Runtime/Math/Matrix4x4.h"

class ParticleRenderer;

struct ParticleVertex {
    Vector3f position;  // in camera space
    Vector3f normal;
    ColorRGBA32 color;
    float u, v;
};

// The camera, in the space of the particles.
struct ParticleView {
    Matrix4x4f toCamera;
    Vector3f cameraVelocity;
    Vector3f cameraForward;
    // The maximum particle size, and its increase per unit of distance from the camera.
    float sizeLimit = 0;
    float sizeLimitPerDistance = 0;

    // One end of a stretched particle may lie behind the camera.
    float GetSizeLimit(float z) const { return sizeLimit + std::abs(z) * sizeLimitPerDistance; }
};

void SortParticlesBackToFront(Particles& particles, const Matrix4x4f& toCamera);

// Builds four vertices per particle, clockwise from the upper left. `maxEnergy` is the longest lifetime in
// seconds.
void BuildParticleQuads(const Particles& particles, const ParticleView& view,
                        const ParticleRenderer& renderer, float maxEnergy, ParticleVertex* vertices);
