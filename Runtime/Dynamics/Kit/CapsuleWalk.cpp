#include "Runtime/Dynamics/Kit/CapsuleWalk.h"

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Actor.h"

namespace PhysicsKit {

constexpr int kMaxSlides = 5;
// Limits how far a glancing move stops short of an obstacle, to kGap divided by this.
constexpr float kMinApproach = 0.1f;
// Climbing must bring the capsule further by this share of the move.
constexpr float kMinClimbGain = 0.01f;
// How far beside a contact, in metres, a ray looks for the surface that the contact belongs to.
constexpr float kProbeOffset = 0.01f;
// Normals come from an iterative search and are no more exact than this.
constexpr float kNormalTolerance = 0.002f;
// A surface whose normal has a smaller y is a wall, whatever the slope limit.
constexpr float kWallNormalY = 0.05f;

CapsuleWalk::CapsuleWalk(const Shape& capsule, const ControllerSettings& settings, const Vector3f& start,
                         const Footing& oldFooting, ShapeFilter filter)
    : position(start),
      footing(oldFooting),
      isObstacle(std::move(filter)),
      m_Capsule(capsule),
      m_Settings(settings),
      m_HighestStep(GetFeetHeight() + footing.groundAboveFeet + settings.stepOffset + kGap) {}

const Scene& CapsuleWalk::GetScene() const {
    return *m_Capsule.GetActor().GetScene();
}

void CapsuleWalk::AddHit(const SweepHit& hit, const Vector3f& direction, float length) {
    const auto isKnown = [&](const ControllerHit& other) {
        return other.shape == hit.shape && Dot(other.direction, direction) > kSameDirectionCosine;
    };
    if (std::ranges::any_of(hits, isKnown)) return;
    hits.push_back({hit.shape, hit.point, hit.normal, direction, length});
}

bool CapsuleWalk::IsWithinSlopeLimit(const Vector3f& normal) const {
    return normal.y >= std::max(m_Settings.slopeLimit - kNormalTolerance, kWallNormalY);
}

// The side of a football is no ramp.
bool CapsuleWalk::IsWithinSlopeLimit(const Vector3f& normal, const Shape& shape) const {
    return IsWithinSlopeLimit(normal) && (normal.y >= kSteepNormalY || !shape.GetActor().IsDynamic());
}

// The normal of a contact is the capsule's. It tells the slope of a face, but on an edge it only tells how
// high the edge is. So this looks just below the contact for a slope that leads up to it.
bool CapsuleWalk::IsOnSlope(const SweepHit& hit) const {
    const Vector3f downhill = NormalizeVector3fSafe(hit.normal * hit.normal.y - Vector3f::yAxis);
    const Ray ray{hit.point + (hit.normal + downhill) * kProbeOffset, -hit.normal};
    RayHit surface;
    return GetScene().RaycastShape(*hit.shape, ray, 2 * kProbeOffset, surface) &&
           IsWithinSlopeLimit(surface.normal, *hit.shape);
}

// The round end of the capsule must not get on top of edges above the step offset. A steep normal alone
// proves no ground either: that of a wall which the capsule touches is inexact.
bool CapsuleWalk::IsWalkable(const SweepHit& hit) const {
    if (!IsWithinSlopeLimit(hit.normal, *hit.shape)) return false;
    const bool isLowAndFlat = hit.point.y <= m_HighestStep && hit.normal.y >= kSteepNormalY;
    return isLowAndFlat || IsOnSlope(hit) || IsEdgeOfStep(hit);
}

// Whether there is ground to stand on right behind the contact, within the step offset. Several distances are
// tried, for a rounded step is still steep near its edge.
bool CapsuleWalk::FindTopOfStep(const SweepHit& hit, RayHit& top) const {
    if (hit.normal.y < -kNormalTolerance || hit.point.y > m_HighestStep) return false;
    const Vector3f inwards = NormalizeVector3fSafe({-hit.normal.x, 0, -hit.normal.z});
    const Vector3f above{hit.point.x, m_HighestStep, hit.point.z};
    for (float offset = kProbeOffset; offset < m_Settings.radius; offset *= 2) {
        const Ray ray{above + inwards * offset, -Vector3f::yAxis};
        if (GetScene().RaycastShape(*hit.shape, ray, m_HighestStep - hit.point.y + kProbeOffset, top) &&
            IsWithinSlopeLimit(top.normal, *hit.shape))
            return true;
    }
    return false;
}

bool CapsuleWalk::Advance(const Vector3f& displacement, SweepHit& hit) {
    hit = {};
    const bool isBlocked = GetScene().Sweep(m_Capsule, position, displacement, isObstacle, hit);
    const float length = Magnitude(displacement);
    if (!isBlocked) {
        position += displacement;
        return false;
    }
    // Measured along the displacement, the gap grows as the approach becomes more glancing.
    const float approach = std::max(-Dot(displacement, hit.normal) / length, kMinApproach);
    const float distance = std::max(hit.fraction * length - kGap / approach, 0.0f);
    position += displacement * (distance / length);
    hit.fraction = distance / length;
    return true;
}

bool CapsuleWalk::Slide(Vector3f displacement) {
    const Vector3f wanted = displacement;
    bool isBlocked = false;
    Vector3f lastNormal;
    for (int i = 0; i < kMaxSlides && SqrMagnitude(displacement) > kMinSquaredMove; ++i) {
        SweepHit hit;
        if (!Advance(displacement, hit)) break;
        Vector3f normal = hit.normal;
        if (!IsWalkable(hit) || (normal.y < kSteepNormalY && !IsOnSlope(hit))) {
            isBlocked = true;
            AddHit(hit, NormalizeVector3fSafe(wanted), Magnitude(wanted));
            // A leaning wall must not deflect the capsule up. A roof must press it down: where the floor
            // sinks more steeply, that is the way out.
            if (normal.y > -kWallNormalY) normal = NormalizeVector3fSafe({normal.x, 0, normal.z});
        }
        displacement *= 1 - hit.fraction;
        displacement -= normal * std::min(Dot(displacement, normal), 0.0f);
        // In a corner the capsule can only follow the crease, unless that leads backwards.
        if (Dot(displacement, lastNormal) < 0) {
            const Vector3f edge = NormalizeVector3fSafe(Vector3f::Cross(normal, lastNormal));
            displacement = edge * Dot(displacement, edge);
        }
        if (Dot(displacement, wanted) <= 0) break;
        lastNormal = normal;
    }
    return isBlocked;
}

// Slides up along what is steep, and stops at a ceiling. Returns whether there was any.
bool CapsuleWalk::Rise(float distance) {
    Vector3f displacement{0, distance, 0};
    SweepHit hit;
    for (int i = 0; i < kMaxSlides && Advance(displacement, hit); ++i) {
        if (hit.normal.y < -kSteepNormalY) {
            AddHit(hit, Vector3f::yAxis, distance);
            return true;
        }
        displacement *= 1 - hit.fraction;
        displacement -= hit.normal * std::min(Dot(displacement, hit.normal), 0.0f);
    }
    return false;
}

bool CapsuleWalk::Stride(const Vector3f& displacement) {
    const Vector3f start = position;
    if (!Slide(displacement)) return false;
    ClimbStep(start, displacement);
    return true;
}

// Tries a blocked move again from above the step offset, and goes that way if it lands on ground within
// reach.
void CapsuleWalk::ClimbStep(const Vector3f& start, const Vector3f& displacement) {
    CapsuleWalk above = *this;
    above.position = start;
    SweepHit hit;
    above.Advance({0, std::max(m_HighestStep - above.GetFeetHeight(), 0.0f) + kGap, 0}, hit);
    // A long stride may end on the next step but one, which is too high. Half of it ends before.
    for (const float share : {1.0f, 0.5f, 0.25f}) {
        CapsuleWalk climb = above;
        climb.Slide(displacement * share);
        if (Dot(climb.position - position, displacement) <= SqrMagnitude(displacement) * kMinClimbGain)
            return;
        // A very short move may only have come closer to the step, and finds nothing below.
        if (!climb.Advance({0, start.y - above.position.y, 0}, hit) ||
            (hit.point.y <= m_HighestStep && (IsWalkable(hit) || IsEdgeOfStep(hit)))) {
            position = climb.position;
            footing.isClimbing = true;
            return;
        }
    }
}

}  // namespace PhysicsKit
