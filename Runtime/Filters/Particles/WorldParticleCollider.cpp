#include "Runtime/Filters/Particles/WorldParticleCollider.h"

#include <algorithm>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Serialize/Transfer.h"

static const MessageIdentifier kOnParticleCollision("OnParticleCollision", kScriptMessage,
                                                    GetMessageTypeTag<GameObject*>());

IMPLEMENT_ENGINE_CLASS(WorldParticleCollider)
REQUIRE_COMPONENT(WorldParticleCollider, Transform)

template <class Context>
void WorldParticleCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_BounceFactor, "m_BounceFactor");
    transfer.Transfer(m_CollisionEnergyLoss, "m_CollisionEnergyLoss");
    transfer.Transfer(m_CollidesWith, "m_CollidesWith");
    transfer.Transfer(m_SendCollisionMessage, "m_SendCollisionMessage");
    transfer.Align();
    transfer.Transfer(m_MinKillVelocity, "m_MinKillVelocity");
}
IMPLEMENT_ENGINE_FIELDS(WorldParticleCollider)

// How far a particle is lifted off the surface that it hit, as a fraction of its size.
static constexpr float kSurfaceOffset = 0.01f;

static Vector3f Reflect(const Vector3f& v, const Vector3f& normal) {
    return v - 2 * Dot(v, normal) * normal;
}

// The receivers may change the particles, but may not destroy objects immediately.
void WorldParticleCollider::SendCollisionMessages(Collider& other) {
    const bool wasDisallowed = IsImmediateDestructionDisallowed();
    SetDisallowImmediateDestruction(true);
    DispatchMessageToGameObject(kOnParticleCollision, other.GetGameObject());
    other.DispatchMessageToGameObject(kOnParticleCollision, GetGameObject());
    SetDisallowImmediateDestruction(wasDisallowed);
}

void WorldParticleCollider::Update(Particles& particles, ParticleEmitterInfo& info) {
    const Transform& transform = *FindSibling<Transform>(*this);
    const Matrix4x4f toWorld =
        info.useWorldSpace ? Matrix4x4f::identity : transform.GetLocalToWorldMatrixNoScale();
    const Matrix4x4f fromWorld =
        info.useWorldSpace ? Matrix4x4f::identity : transform.GetWorldToLocalMatrixNoScale();
    const ParticleEnergy energyLoss = SecondsToEnergy(m_CollisionEnergyLoss);
    const float deltaTime = GetTimeManager().GetDeltaTime();

    // Particles that message receivers emit lie beyond `end` and are tested in the next frame.
    for (size_t i = 0, end = particles.GetCount(); i < end; end = std::min(end, particles.GetCount())) {
        // The ray retraces this frame's step.
        const Vector3f velocity = toWorld.MultiplyVector3(particles.data[i].velocity);
        const Vector3f step = velocity * deltaTime;
        const float distance = Magnitude(step);
        const Ray ray{toWorld.MultiplyPoint3(particles.positions[i]) - step, step / distance};
        RaycastHit hit;
        if (!(distance >= Vector3f::epsilon) ||
            !GetPhysicsManager().Raycast(ray, distance, m_CollidesWith.m_Bits, hit,
                                         RayTargets::kSolidColliders)) {
            ++i;
            continue;
        }
        ParticleData& particle = particles.data[i];
        particle.velocity = fromWorld.MultiplyVector3(Reflect(m_BounceFactor * velocity, hit.normal));
        particles.positions[i] =
            fromWorld.MultiplyPoint3(hit.point + hit.normal * (particle.size * kSurfaceOffset));
        particle.energy -= energyLoss;
        const bool isTooSlow = SqrMagnitude(particle.velocity) < m_MinKillVelocity * m_MinKillVelocity;
        if (particle.energy <= 0 || isTooSlow) {
            particles.Swap(i, --end);
            particles.Remove(end);
        } else {
            info.bounds.Encapsulate(particles.positions[i]);
            ++i;
        }
        if (m_SendCollisionMessage) SendCollisionMessages(*hit.collider);
    }
}
