#include "Runtime/Filters/Particles/ParticleAnimator.h"

#include <algorithm>
#include <cmath>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Math/Random.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(ParticleAnimator)
REQUIRE_COMPONENT(ParticleAnimator, Transform)

static Rand s_Rand{1};

template <class Context>
void ParticleAnimator::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(doesAnimateColor, "Does Animate Color?");
    transfer.Align();
    static constexpr const char* kKeyColorNames[] = {"colorAnimation[0]", "colorAnimation[1]",
                                                     "colorAnimation[2]", "colorAnimation[3]",
                                                     "colorAnimation[4]"};
    for (size_t i = 0; i < m_ColorAnimation.size(); ++i)
        transfer.Transfer(m_ColorAnimation[i], kKeyColorNames[i], kMetaSetting);
    transfer.Transfer(worldRotationAxis, "worldRotationAxis");
    transfer.Transfer(localRotationAxis, "localRotationAxis");
    transfer.Transfer(sizeGrow, "sizeGrow", kMetaSetting);
    transfer.Transfer(rndForce, "rndForce", kMetaSetting);
    transfer.Transfer(force, "force", kMetaSetting);
    transfer.Transfer(damping, "damping", kMetaSetting);
    transfer.Transfer(m_StopSimulation, "stopSimulation", kMetaInternal);
    TransferAutodestruct(transfer, m_Autodestruct, "autodestruct");
}
IMPLEMENT_ENGINE_FIELDS(ParticleAnimator)

bool ParticleAnimator::ShouldAutoDestruct(const ParticleEmitterInfo& info) const {
    return m_Autodestruct == Autodestruct::kTriggered ||
           (m_Autodestruct == Autodestruct::kArmed && info.hadEverEmitted && !info.isEmitting);
}

void ParticleAnimator::Update(Particles& particles, ParticleEmitterInfo& info) {
    if (particles.IsEmpty()) {
        m_EnergyRemainder = 0;
        if (ShouldAutoDestruct(info)) ScheduleObjectDestruction(GetGameObject(), kAutodestructDelay);
        return;
    }
    if (m_Autodestruct == Autodestruct::kArmed) m_Autodestruct = Autodestruct::kTriggered;
    if (m_StopSimulation) return;
    info.bounds = {};
    AnimateParticles(GetTimeManager().GetDeltaTime(), particles, info);
    // Shrinking particles are largest at emission.
    info.maxParticleSize = info.maxEmitterParticleSize + std::max(sizeGrow * info.maxEnergy, 0.0f);
}

ParticleEnergy ParticleAnimator::TakeEnergyOfStep(float deltaTime) {
    const float time = deltaTime + m_EnergyRemainder;
    const ParticleEnergy energy = SecondsToEnergy(time);
    m_EnergyRemainder = time - static_cast<float>(energy) * kSecondsPerEnergyUnit;
    return energy;
}

Vector3f ParticleAnimator::GetRotationAxis(bool isWorldSpace) const {
    const Transform& transform = *FindSibling<Transform>(*this);
    return isWorldSpace ? worldRotationAxis + transform.TransformDirection(localRotationAxis)
                        : transform.InverseTransformDirection(worldRotationAxis) + localRotationAxis;
}

namespace {

// Maps the remaining energy to a colour.
class ColorRamp {
 public:
    ColorRamp(const ParticleAnimator::KeyColors& fromBirthToDeath, float maxEnergy)
        : m_StepsPerEnergyUnit(kSteps / maxEnergy * kSecondsPerEnergyUnit) {
        std::reverse_copy(fromBirthToDeath.begin(), fromBirthToDeath.end(), m_Keys.begin());
    }

    ColorRGBA32 GetColor(ParticleEnergy energy) const {
        // Energy above the maximum counts as full, as does any energy if the maximum is 0.
        const float position =
            std::max(0.0f, std::min(m_StepsPerEnergyUnit * static_cast<float>(energy), kSteps - 0.00001f));
        const size_t key = static_cast<size_t>(position);
        const int weight = static_cast<int>((position - static_cast<float>(key)) * 255 + 0.5f);
        return ColorRGBA32::Lerp(m_Keys[key], m_Keys[key + 1], weight);
    }

 private:
    static constexpr float kSteps = 4;

    ParticleAnimator::KeyColors m_Keys;
    float m_StepsPerEnergyUnit;
};

}  // namespace

void ParticleAnimator::AnimateParticles(float deltaTime, Particles& particles, ParticleEmitterInfo& info) {
    const ParticleEnergy energyStep = TakeEnergyOfStep(deltaTime);
    const ColorRamp colors(m_ColorAnimation, info.maxEnergy);
    const Vector3f forceStep = force * deltaTime;
    const Vector3f randomStep = rndForce * deltaTime;
    const Vector3f rotationStep = GetRotationAxis(info.useWorldSpace) * deltaTime;
    // A negative base has no fractional power.
    const float dampingStep = std::pow(std::max(damping, 0.0f), deltaTime);
    const float growthStep = std::pow(std::max(sizeGrow + 1, 0.0f), deltaTime);

    for (size_t i = 0; i < particles.GetCount();) {
        ParticleData& particle = particles.data[i];
        particle.energy -= energyStep;
        if (particle.energy <= 0) {
            particles.Remove(i);
            continue;
        }
        if (doesAnimateColor) particle.color = colors.GetColor(particle.energy);
        Vector3f& velocity = particle.velocity;
        velocity = velocity * dampingStep + forceStep;
        velocity.x += randomStep.x * (1 - 2 * s_Rand.GetFloat());
        velocity.y += randomStep.y * (1 - 2 * s_Rand.GetFloat());
        velocity.z += randomStep.z * (1 - 2 * s_Rand.GetFloat());
        velocity += Vector3f::Cross(rotationStep, velocity);
        particle.size *= growthStep;
        Vector3f& position = particles.positions[i];
        position += velocity * deltaTime;
        info.bounds.Encapsulate(position);
        ++i;
    }
}
