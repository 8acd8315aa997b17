#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/FloatConversion.h"

// Four vertices each: as many as one chunk of the device's buffer holds.
constexpr size_t kMaxParticleCount = 16250;

// What is left of a particle's life, in 1/1024 s. It is dead from 0 on.
using ParticleEnergy = int32_t;
constexpr float kSecondsPerEnergyUnit = 1.0f / 1024;

constexpr ParticleEnergy SecondsToEnergy(float seconds) {
    if (!(seconds > 0)) return 0;
    return seconds < 1048575.0f ? static_cast<ParticleEnergy>(seconds * 1024) : 0x7ffffffe;
}

// A particle without its position.
struct ParticleData {
    Vector3f velocity;  // units per second
    float size = 0;     // the edges of its square
    ParticleEnergy energy = 0;
    ColorRGBA32 color;
};

// All particles of an emitter. Positions lie apart, in world space or in that of the emitter's transform;
// index i of both arrays is one particle.
struct Particles {
    std::vector<Vector3f> positions;
    std::vector<ParticleData> data;

    size_t GetCount() const { return data.size(); }
    bool IsEmpty() const { return data.empty(); }
    void Reserve(size_t count) {
        positions.reserve(count);
        data.reserve(count);
    }
    // New ones are dead.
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
    // The last one takes its place.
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
    float maxEmitterParticleSize = 0;  // when they are new
    float maxParticleSize = 0;         // ever
    float maxEnergy = 0;               // seconds
    bool useWorldSpace = false;
    bool hadEverEmitted = false;  // since its game object was activated
    bool isEmitting = false;
};
