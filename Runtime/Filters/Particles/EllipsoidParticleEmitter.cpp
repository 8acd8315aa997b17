#include "Runtime/Filters/Particles/EllipsoidParticleEmitter.h"

#include "Runtime/Math/Random.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(EllipsoidParticleEmitter)

static Rand s_Rand{1};

template <class Context>
void EllipsoidParticleEmitter::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_Ellipsoid, "m_Ellipsoid", kMetaSetting);
    transfer.Transfer(m_MinEmitterRange, "m_MinEmitterRange");
}
IMPLEMENT_ENGINE_FIELDS(EllipsoidParticleEmitter)

// The velocity at a point of the ellipsoid: speeds.x and y run along the surface, z outwards.
static Vector3f GetTangentVelocity(const Vector3f& point, const Vector3f& speeds) {
    return speeds.x * NormalizeVector3fSafe({point.z, 0, -point.x}) +
           speeds.y * NormalizeVector3fSafe({point.x, 0, -point.y}) + speeds.z * NormalizeVector3fSafe(point);
}

void EllipsoidParticleEmitter::SetupParticles(const Vector3f& velocity, const Matrix3x3f& rotation,
                                              size_t firstIndex) {
    for (size_t i = firstIndex; i < m_Particles.GetCount(); ++i) {
        ParticleData& particle = m_Particles.data[i];
        particle.energy = RandomEnergy(s_Rand);
        Vector3f position = RandomPointOnPath(s_Rand, velocity);
        const Vector3f offset = RandomPointBetweenEllipsoid(s_Rand, m_Ellipsoid, m_MinEmitterRange);
        position += rotation.MultiplyVector3(offset);
        particle.velocity =
            velocity + rotation.MultiplyVector3(RandomPointInsideEllipsoid(s_Rand, rndVelocity) +
                                                GetTangentVelocity(offset, tangentVelocity));
        particle.color = kOpaqueWhite;
        particle.size = RandomSize(s_Rand);
        m_Particles.positions[i] = position;
        m_Info.bounds.Encapsulate(position);
    }
}
