#pragma once

#include <span>
#include <vector>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Filters/Particles/ParticleData.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Utilities/IntrusiveList.h"

struct Rand;

// A particle as scripts see it.
struct ScriptParticle {
    Vector3f position;
    Vector3f velocity;
    float size = 0;
    float energy = 0;  // seconds
    ColorRGBAf color;
};

// Owns and emits the particles of its game object, and once per frame runs the game object's animator,
// collider and renderer on them. Derived classes decide where particles start.
class ParticleEmitter : public Component {
    ENGINE_ABSTRACT_CLASS(ParticleEmitter, Component, 88)
    ENGINE_FIELDS

    using Component::Component;

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;

    // Called once per frame; updates the emitters of active game objects.
    static void UpdateAllEmitters();
    void Update();

    bool GetEmit() const { return m_Emit; }
    void SetEmit(bool emit);
    // Emits particles according to the emitter's settings.
    void AddParticles(int32_t count);
    // Emits one particle with exactly these values. The energy is in seconds.
    void EmitParticle(const Vector3f& position, const Vector3f& velocity, float size, float energy,
                      const ColorRGBA32& color);
    void ClearParticles();
    // Particles without energy are skipped.
    void SetParticles(std::span<const ScriptParticle> particles);
    std::vector<ScriptParticle> GetParticles() const;
    // The next particles start where the emitter is then, whatever way it has come, and inherit no velocity
    // from it.
    void ResetEmitterPosition() { m_IsFirstEmission = true; }

    int32_t GetParticleCount() const { return static_cast<int32_t>(m_Particles.GetCount()); }
    // For the renderer, which may reorder them.
    Particles& AccessParticles() { return m_Particles; }
    const ParticleEmitterInfo& GetInfo() const { return m_Info; }

    // A new particle gets a random value from each range.
    float minSize = 0.1f;
    float maxSize = 0.1f;
    float minEnergy = 3;  // seconds
    float maxEnergy = 3;
    float minEmission = 50;  // particles per second, or per burst of a one-shot emitter
    float maxEmission = 50;
    Vector3f worldVelocity;
    Vector3f localVelocity;
    Vector3f rndVelocity;  // half the range along each axis
    float emitterVelocityScale = 0.05f;
    Vector3f tangentVelocity;
    bool useWorldSpace = true;

 protected:
    // Sets up the particles from `firstIndex` on and adds them to the bounds. `rotation` is the emitter's in
    // the space of the particles.
    virtual void SetupParticles(const Vector3f& velocity, const Matrix3x3f& rotation, size_t firstIndex) = 0;

    // Random values for a new particle. The last is a point on the path that emitter and particle have
    // travelled since the previous frame.
    ParticleEnergy RandomEnergy(Rand& rand) const;
    float RandomSize(Rand& rand) const;
    Vector3f RandomPointOnPath(Rand& rand, const Vector3f& velocity) const;

    Particles m_Particles;
    ParticleEmitterInfo m_Info;

 private:
    void UpdateListMembership();
    Vector3f GetEmitterPosition() const;
    void Emit(float deltaTime);
    void ReserveParticles();
    int32_t CountParticlesToEmit(float deltaTime);
    void CalcEmitterVelocity(Vector3f& velocity, Matrix3x3f& rotation);

    bool m_Emit = true;
    bool m_OneShot = false;
    bool m_IsFirstEmission = true;
    // The fraction of a particle carried to the next frame.
    float m_EmissionRemainder = 0;
    Vector3f m_Position;
    Vector3f m_PreviousPosition;
    IntrusiveListNode<ParticleEmitter> m_Node{this};
};
