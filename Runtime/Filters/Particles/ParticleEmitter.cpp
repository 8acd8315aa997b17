#include "Runtime/Filters/Particles/ParticleEmitter.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Filters/Particles/ParticleAnimator.h"
#include "Runtime/Filters/Particles/ParticleRenderer.h"
#include "Runtime/Filters/Particles/WorldParticleCollider.h"
#include "Runtime/Math/Random.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(ParticleEmitter)
REQUIRE_COMPONENT(ParticleEmitter, Transform)

// Decides how many particles are emitted.
static Rand s_Rand{1};

template <class Context>
void ParticleEmitter::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Emit, "m_Emit", kMetaSetting);
    transfer.Align();
    transfer.Transfer(minSize, "minSize", kMetaSetting);
    transfer.Transfer(maxSize, "maxSize", kMetaSetting);
    transfer.Transfer(minEnergy, "minEnergy", kMetaSetting);
    transfer.Transfer(maxEnergy, "maxEnergy", kMetaSetting);
    transfer.Transfer(minEmission, "minEmission", kMetaSetting);
    transfer.Transfer(maxEmission, "maxEmission", kMetaSetting);
    transfer.Transfer(worldVelocity, "worldVelocity", kMetaSetting);
    transfer.Transfer(localVelocity, "localVelocity", kMetaSetting);
    transfer.Transfer(rndVelocity, "rndVelocity", kMetaSetting);
    transfer.Transfer(emitterVelocityScale, "emitterVelocityScale");
    transfer.Transfer(tangentVelocity, "tangentVelocity");
    transfer.Transfer(useWorldSpace, "Simulate in Worldspace?");
    transfer.Transfer(m_OneShot, "m_OneShot");
    // Version 1 scaled the distance moved per frame, at 40 frames per second.
    constexpr float kOldFrameRate = 40;
    if (transfer.IsVersion(1)) emitterVelocityScale /= kOldFrameRate;
}
IMPLEMENT_ENGINE_FIELDS(ParticleEmitter)

// ---- Updating

static IntrusiveList<ParticleEmitter>& GetParticleEmitters() {
    static IntrusiveList<ParticleEmitter> emitters;
    return emitters;
}

void ParticleEmitter::UpdateAllEmitters() {
    // Collision receivers may activate or deactivate any emitter, so each returns to the main list before its
    // update.
    IntrusiveList<ParticleEmitter> waiting;
    while (!GetParticleEmitters().IsEmpty()) waiting.Append(GetParticleEmitters().First());
    while (!waiting.IsEmpty()) {
        ParticleEmitter& emitter = *waiting.First().GetOwner();
        GetParticleEmitters().Append(emitter.m_Node);
        emitter.Update();
    }
}

void ParticleEmitter::UpdateListMembership() {
    if (!IsGameObjectActive()) {
        m_Node.Unlink();
    } else if (!m_Node.IsLinked()) {
        GetParticleEmitters().Append(m_Node);
    }
}

// Also called in each frame in which a clip animates the settings: particles and emitter go on as they are.
void ParticleEmitter::OnDataReady(DataReadyMode) {
    UpdateListMembership();
}

void ParticleEmitter::OnGameObjectActivated() {
    ResetEmitterPosition();
    m_Info.hadEverEmitted = false;
    if (!m_Node.IsLinked()) GetParticleEmitters().Append(m_Node);
}

void ParticleEmitter::Withdraw() {
    Super::Withdraw();
    m_Node.Unlink();
}

void ParticleEmitter::OnGameObjectDeactivated(DeactivationMode) {
    m_Node.Unlink();
}

void ParticleEmitter::Update() {
    if (!IsGameObjectActive()) return;
    // Scripts and clips set these fields directly.
    if (!m_Emit || m_Info.useWorldSpace != useWorldSpace) ResetEmitterPosition();
    m_Info.maxEmitterParticleSize = m_Info.maxParticleSize = maxSize;
    m_Info.maxEnergy = maxEnergy;
    m_Info.useWorldSpace = useWorldSpace;
    m_Info.hadEverEmitted |= m_Emit;
    m_Info.isEmitting = m_Emit;

    ParticleAnimator* animator = FindSibling<ParticleAnimator>(*this);
    // A spent burst that is about to destroy its game object must not emit again.
    const bool isSpent =
        animator && m_OneShot && m_Particles.IsEmpty() && animator->ShouldAutoDestruct(m_Info);
    if (m_Emit && !isSpent) Emit(GetTimeManager().GetDeltaTime());
    if (animator) animator->Update(m_Particles, m_Info);
    if (WorldParticleCollider* collider = FindSibling<WorldParticleCollider>(*this))
        collider->Update(m_Particles, m_Info);
    if (ParticleRenderer* renderer = FindSibling<ParticleRenderer>(*this)) renderer->OnParticlesChanged();
}

// ---- Emission

void ParticleEmitter::SetEmit(bool emit) {
    if (emit == m_Emit) return;
    m_Emit = emit;
    if (emit) ResetEmitterPosition();
    UpdateListMembership();
}

// The capacity limits continuous emission: it is the number of particles that the settings keep alive.
void ParticleEmitter::ReserveParticles() {
    const uint32_t count = m_OneShot
                               ? static_cast<uint32_t>(FloatToIntSaturated(std::round(maxEmission)))
                               : static_cast<uint32_t>(FloatToIntSaturated(maxEmission * maxEnergy)) + 1;
    m_Particles.Reserve(std::min<size_t>(count, kMaxParticleCount));
}

int32_t ParticleEmitter::CountParticlesToEmit(float deltaTime) {
    if (m_OneShot) {
        if (!m_Particles.IsEmpty()) return 0;
        return FloatToIntSaturated(std::round(RandomRange(s_Rand, minEmission, maxEmission)));
    }
    const float amount = m_EmissionRemainder + RandomRange(s_Rand, minEmission, maxEmission) * deltaTime;
    // Only the fraction carries over, so that one frame with an absurd rate does not affect the next.
    m_EmissionRemainder = std::isfinite(amount) ? amount - std::trunc(amount) : 0;
    return FloatToIntSaturated(amount);
}

Vector3f ParticleEmitter::GetEmitterPosition() const {
    return useWorldSpace ? FindSibling<Transform>(*this)->GetPosition() : Vector3f::zero;
}

void ParticleEmitter::Emit(float deltaTime) {
    ReserveParticles();
    const size_t spare = m_Particles.data.capacity() - m_Particles.GetCount();
    const int32_t count = std::min(CountParticlesToEmit(deltaTime), static_cast<int32_t>(spare));
    m_PreviousPosition = useWorldSpace ? m_Position : Vector3f::zero;
    m_Position = GetEmitterPosition();
    AddParticles(count);
}

void ParticleEmitter::AddParticles(int32_t count) {
    if (count <= 0) return;
    if (m_IsFirstEmission) m_PreviousPosition = m_Position = GetEmitterPosition();
    m_IsFirstEmission = false;
    const size_t oldCount = m_Particles.GetCount();
    const size_t newCount = std::min(oldCount + static_cast<size_t>(count), kMaxParticleCount);
    if (newCount <= oldCount) return;
    m_Particles.Resize(newCount);
    Vector3f velocity;
    Matrix3x3f rotation;
    CalcEmitterVelocity(velocity, rotation);
    SetupParticles(velocity, rotation, oldCount);
}

void ParticleEmitter::CalcEmitterVelocity(Vector3f& velocity, Matrix3x3f& rotation) {
    const Transform& transform = *FindSibling<Transform>(*this);
    if (useWorldSpace) {
        m_Position = transform.GetPosition();
        QuaternionToMatrix3x3(transform.GetRotation(), rotation);
        const Vector3f emitterVelocity =
            (m_Position - m_PreviousPosition) * GetTimeManager().GetInverseDeltaTime();
        velocity =
            rotation.MultiplyVector3(localVelocity) + worldVelocity + emitterVelocity * emitterVelocityScale;
    } else {
        rotation = Matrix3x3f::identity;
        velocity = localVelocity + transform.InverseTransformDirection(worldVelocity);
    }
}

ParticleEnergy ParticleEmitter::RandomEnergy(Rand& rand) const {
    // The animator subtracts this frame's time straight away.
    return SecondsToEnergy(RandomRange(rand, minEnergy, maxEnergy) + GetTimeManager().GetDeltaTime()) + 1;
}

float ParticleEmitter::RandomSize(Rand& rand) const {
    return RandomRange(rand, minSize, maxSize);
}

Vector3f ParticleEmitter::RandomPointOnPath(Rand& rand, const Vector3f& velocity) const {
    const float age = GetTimeManager().GetDeltaTime() * (1 - rand.GetFloat());
    return m_PreviousPosition + velocity * age + (m_Position - m_PreviousPosition) * rand.GetFloat();
}

// ---- For scripts

void ParticleEmitter::EmitParticle(const Vector3f& position, const Vector3f& velocity, float size,
                                   float energy, const ColorRGBA32& color) {
    if (m_Particles.GetCount() < kMaxParticleCount) {
        m_Particles.Add(position, {velocity, size, SecondsToEnergy(energy) + 1, color});
        // Without an animator nothing else updates the bounds.
        m_Info.bounds.Encapsulate(position);
    }
    UpdateListMembership();
}

void ParticleEmitter::ClearParticles() {
    m_Particles.Resize(0);
    UpdateListMembership();
}

void ParticleEmitter::SetParticles(std::span<const ScriptParticle> particles) {
    if (particles.size() > kMaxParticleCount) {
        ReportError("You are assigning more than " + std::to_string(kMaxParticleCount) + " particles", this);
        particles = particles.first(kMaxParticleCount);
    }
    m_Info.bounds = {};
    m_Particles.Resize(0);
    for (const ScriptParticle& particle : particles) {
        m_Info.bounds.Encapsulate(particle.position);
        const ParticleEnergy energy = SecondsToEnergy(particle.energy);
        if (energy > 0)
            m_Particles.Add(particle.position, {particle.velocity, particle.size, energy,
                                                ColorRGBA32::FromColorRGBAf(particle.color)});
    }
}

std::vector<ScriptParticle> ParticleEmitter::GetParticles() const {
    std::vector<ScriptParticle> particles;
    particles.reserve(m_Particles.GetCount());
    for (size_t i = 0; i < m_Particles.GetCount(); ++i) {
        const ParticleData& particle = m_Particles.data[i];
        particles.push_back({m_Particles.positions[i], particle.velocity, particle.size,
                             static_cast<float>(particle.energy) * kSecondsPerEnergyUnit,
                             ColorRGBAf::FromColorRGBA32(particle.color)});
    }
    return particles;
}
