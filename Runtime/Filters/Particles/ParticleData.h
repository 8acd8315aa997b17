#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"

constexpr uint32_t kVerticesPerParticle = 4;
// At four vertices each, as many as fit into one chunk of the dynamic vertex buffer.
constexpr size_t kMaxParticleCount = 16250;

// A particle's remaining lifetime in 1/1024 s. It is dead at 0 or less.
using ParticleEnergy = int32_t;
constexpr float kEnergyUnitsPerSecond = 1024;
constexpr float kSecondsPerEnergyUnit = 1 / kEnergyUnitsPerSecond;
// Lifetimes from this many seconds on become kMaxEnergy, which leaves room to add one unit.
constexpr float kMaxLifetime = 1048575;
constexpr ParticleEnergy kMaxEnergy = INT32_MAX - 1;

constexpr ParticleEnergy SecondsToEnergy(float seconds) {
    if (!(seconds > 0)) return 0;
    return seconds < kMaxLifetime ? static_cast<ParticleEnergy>(seconds * kEnergyUnitsPerSecond) : kMaxEnergy;
}

// A particle without its position.
struct ParticleData {
    Vector3f velocity;  // units per second
    float size = 0;     // the side length of its quad
    ParticleEnergy energy = 0;
    ColorRGBA32 color;
};

// All particles of an emitter, in parallel arrays. Positions are in world space or in the emitter's local
// space.
struct Particles {
    std::vector<Vector3f> positions;
    std::vector<ParticleData> data;

    size_t GetCount() const { return data.size(); }
    bool IsEmpty() const { return data.empty(); }
    void Reserve(size_t count) {
        positions.reserve(count);
        data.reserve(count);
    }
    // Added particles have no energy.
    void Resize(size_t count) {
        positions.resize(count);
        data.resize(count);
    }
    void Add(const Vector3f& position, const ParticleData& particle) {
        positions.push_back(position);
        data.push_back(particle);
    }
    void Swap(size_t a, size_t b) {
        std::swap(positions[a], positions[b]);
        std::swap(data[a], data[b]);
    }
    // The last particle moves into the gap.
    void Remove(size_t index) {
        positions[index] = positions.back();
        data[index] = data.back();
        positions.pop_back();
        data.pop_back();
    }
};

// What an emitter shares with the animator, collider and renderer of its game object.
struct ParticleEmitterInfo {
    MinMaxAABB bounds;                 // of the positions
    float maxEmitterParticleSize = 0;  // at emission
    float maxParticleSize = 0;         // including growth
    float maxEnergy = 0;               // seconds
    bool useWorldSpace = false;
    bool hadEverEmitted = false;  // since its game object was activated
    bool isEmitting = false;
};
