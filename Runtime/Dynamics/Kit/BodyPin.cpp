#include "Runtime/Dynamics/Kit/BodyPin.h"

#include <algorithm>

namespace PhysicsKit {

// In seconds.
constexpr float kTrialTime = 0.4f;
// In metres and radians per second. What gets faster than this within a trial would not stay by itself.
constexpr float kMostDrift = 0.05f;
// In seconds. Pins forget pushes, or else what leans against a body would set it free in time.
constexpr float kPushMemory = 1;

// Late states may put a body a little beside its place.
static bool IsNear(const Pose& a, const Pose& b) {
    constexpr float kMaxDistance = 0.01f, kMinRotationDot = 0.9999f;
    return Magnitude(a.position - b.position) < kMaxDistance &&
           std::abs(Dot(a.rotation, b.rotation)) > kMinRotationDot;
}

void BodyPin::Set(const Pose& place, bool isFirm) {
    if (!IsNear(place, m_Place)) {
        m_Place = place;
        m_Grip = Grip::kOnTrial;
        m_TrialTime = 0;
    }
    if (isFirm) m_Grip = Grip::kFirm;
    m_Drift = m_AngularDrift = {};
    m_IsSet = m_IsOwnerAtRest = true;
}

void BodyPin::PrepareStep(bool isAsleep, float deltaTime) {
    m_Push *= isAsleep ? 0 : std::max(0.0f, 1 - deltaTime / kPushMemory);
    if (IsOnTrial()) {
        m_TrialTime += deltaTime;
        if (isAsleep || m_TrialTime >= kTrialTime) m_Grip = Grip::kLoose;
    }
    if (IsLoose()) {
        // Old drift is forgotten, or else what has passed its trial would set itself free in time.
        const float kept = std::max(0.0f, 1 - deltaTime / kTrialTime);
        m_Drift *= kept;
        m_AngularDrift *= kept;
    }
}

bool BodyPin::Resist(const Vector3f& velocity, const Vector3f& angularVelocity) {
    m_Drift += velocity;
    m_AngularDrift += angularVelocity;
    if (std::max(Magnitude(m_Drift), Magnitude(m_AngularDrift)) < kMostDrift) return true;
    if (m_Grip == Grip::kLoose) {
        Release();
    } else {
        m_Grip = Grip::kFirm;
    }
    return m_IsSet;
}

bool BodyPin::WasLooseAt(const Pose& place) const {
    return m_IsOwnerAtRest && m_Grip == Grip::kLoose && IsNear(place, m_Place);
}

}  // namespace PhysicsKit
