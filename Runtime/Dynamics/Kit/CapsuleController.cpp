#include "Runtime/Dynamics/Kit/CapsuleController.h"

#include <algorithm>

#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// The capsule stops this far from what it meets, so that the next move does not begin inside of it.
constexpr float kGap = 0.005f;
constexpr int kMostSlides = 5;
constexpr int kMostPushes = 4;

CapsuleController::CapsuleController(const Vector3f& position, const ControllerSettings& settings,
                                     Collider* collider, uint32_t layer)
    : Actor(Pose{position}), m_Settings(settings), m_Position(position) {
    ShapeDescription description;
    description.geometry = CapsuleGeometry{settings.radius, settings.height};
    description.collider = collider;
    description.layer = layer;
    AddShape(description);
}

void CapsuleController::SetSettings(const ControllerSettings& settings) {
    m_Settings = settings;
    GetShape()->SetGeometry(CapsuleGeometry{settings.radius, settings.height});
}

static void AddHit(std::vector<ControllerHit>& hits, const SweepHit& hit, const Vector3f& direction,
                   float length) {
    const auto isKnown = [&](const ControllerHit& other) {
        return other.shape == hit.shape && Dot(other.direction, direction) > 0.99f;
    };
    if (std::any_of(hits.begin(), hits.end(), isKnown)) return;
    hits.push_back({hit.shape, hit.point, hit.normal, direction, length});
}

uint32_t CapsuleController::Move(const Vector3f& displacement, float minimumDistance,
                                 std::vector<ControllerHit>& hits) {
    hits.clear();
    if (!GetScene() || !IsFinite(displacement) || Magnitude(displacement) < minimumDistance) return 0;
    m_Position = GetPosition();
    LeaveOverlaps();

    uint32_t sides = 0;
    SweepHit hit;
    const Vector3f rise{0, std::max(displacement.y, 0.0f), 0};
    if (rise.y > 0 && Advance(rise, hit)) {
        sides |= kAbove;
        AddHit(hits, hit, Vector3f::yAxis, rise.y);
    }
    const Vector3f stride{displacement.x, 0, displacement.z};
    if (stride != Vector3f::zero) {
        const Vector3f start = m_Position;
        if (Slide(stride, hits)) {
            sides |= kSides;
            ClimbStep(start, stride);
        }
    }
    m_IsOnGround = displacement.y <= 0 && Fall(-displacement.y, hits);
    if (m_IsOnGround) sides |= kBelow;
    SetPose({m_Position});
    return sides;
}

bool CapsuleController::Sweep(const Vector3f& displacement, SweepHit& hit) const {
    return GetScene()->Sweep(*GetShape(), m_Position, displacement, hit);
}

// Something may have moved into the capsule since the last time.
void CapsuleController::LeaveOverlaps() {
    for (int i = 0; i < kMostPushes; ++i) {
        const Vector3f push = GetScene()->GetWayOut(*GetShape(), m_Position);
        if (push == Vector3f::zero) return;
        m_Position += push;
    }
}

bool CapsuleController::IsWalkable(const SweepHit& hit) const {
    const float feet = m_Position.y - m_Settings.height / 2 - m_Settings.radius;
    return hit.normal.y > 0 && hit.normal.y >= m_Settings.slopeLimit &&
           hit.point.y - feet <= m_Settings.stepOffset + kGap;
}

bool CapsuleController::Advance(const Vector3f& displacement, SweepHit& hit) {
    hit = {};
    const bool isBlocked = Sweep(displacement, hit);
    const float length = Magnitude(displacement);
    if (!isBlocked) {
        m_Position += displacement;
        return false;
    }
    // Seen along the way, the gap is wider the more the surface leans away.
    const float approach = std::max(-Dot(displacement, hit.normal) / length, 0.1f);
    const float way = std::max(hit.fraction * length - kGap / approach, 0.0f);
    m_Position += displacement * (way / length);
    hit.fraction = way / length;
    return true;
}

bool CapsuleController::Slide(Vector3f displacement, std::vector<ControllerHit>& hits) {
    const Vector3f wanted = displacement;
    bool isBlocked = false;
    Vector3f lastNormal;
    for (int i = 0; i < kMostSlides && SqrMagnitude(displacement) > 1e-10f; ++i) {
        SweepHit hit;
        if (!Advance(displacement, hit)) break;
        Vector3f normal = hit.normal;
        if (!IsWalkable(hit)) {
            isBlocked = true;
            AddHit(hits, hit, NormalizeVector3fSafe(wanted), Magnitude(wanted));
            // Neither up a wall that leans back nor down one that leans over.
            normal = NormalizeVector3fSafe({normal.x, 0, normal.z});
        }
        displacement *= 1 - hit.fraction;
        displacement -= normal * std::min(Dot(displacement, normal), 0.0f);
        // In a corner the only way left is along the edge, if it does not lead back.
        if (Dot(displacement, lastNormal) < 0) {
            const Vector3f edge = NormalizeVector3fSafe(Vector3f::Cross(normal, lastNormal));
            displacement = edge * Dot(displacement, edge);
        }
        if (Dot(displacement, wanted) <= 0) break;
        lastNormal = normal;
    }
    return isBlocked;
}

// What blocked the way may be low enough to get on top of it.
void CapsuleController::ClimbStep(const Vector3f& start, const Vector3f& displacement) {
    const Vector3f blocked = m_Position;
    const auto getProgress = [&](const Vector3f& position) { return Dot(position - start, displacement); };
    m_Position = start;
    SweepHit hit;
    Advance({0, m_Settings.stepOffset, 0}, hit);
    const float climbed = m_Position.y - start.y;
    std::vector<ControllerHit> hitsAbove;
    Slide(displacement, hitsAbove);
    const bool hasGround = Advance({0, -climbed, 0}, hit);
    // The round end of the capsule would get on top of things that are higher still.
    const float feet = start.y - m_Settings.height / 2 - m_Settings.radius;
    const bool isLow = hit.point.y - feet <= m_Settings.stepOffset + kGap;
    const float gained = getProgress(m_Position) - getProgress(blocked);
    if (hasGround && isLow && IsWalkable(hit) && gained > SqrMagnitude(displacement) * 0.01f) return;
    m_Position = blocked;
}

// Stops on ground that can be walked on, and slides down from other.
bool CapsuleController::Fall(float distance, std::vector<ControllerHit>& hits) {
    const Vector3f start = m_Position;
    const Vector3f down{0, -distance, 0};
    const float reach = distance + (m_IsOnGround ? m_Settings.skinWidth : 0);
    if (reach == 0) return false;
    SweepHit hit;
    if (!Advance({0, -reach, 0}, hit)) {
        m_Position = start + down;
        return false;
    }
    AddHit(hits, hit, -Vector3f::yAxis, distance);
    if (IsWalkable(hit)) return true;
    const Vector3f left = down - (m_Position - start);
    const Vector3f slope = left - hit.normal * Dot(left, hit.normal);
    SweepHit ignored;
    if (left.y < 0 && SqrMagnitude(slope) > 1e-10f) Advance(slope, ignored);
    return true;
}

}  // namespace PhysicsKit
