#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/Kit/Companions.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Intersection.h"

// What happens to a CapsuleController between two moves.
//
// Scripts move a character once a frame, but doors and trains move in each step. So their pushes add up, and
// the next move begins where they have led.

namespace PhysicsKit {

constexpr int kMaxPushes = 4;

void CapsuleController::SetPose(const Pose& pose) {
    // Scripts and parents may take the capsule along with what pushes it, which then has less left to push.
    const Vector3f way = pose.position - GetPosition();
    const float square = SqrMagnitude(way);
    if (GetScene() && std::sqrt(square) > GetScene()->GetJumpInFrame()) m_Push = {};
    if (square > 0) m_Push -= way * std::clamp(Dot(m_Push, way) / square, 0.0f, 1.0f);
    Actor::SetPose(pose);
    if (IsNew()) m_PositionInLastStep = GetPosition();
}

Vector3f CapsuleController::GetWayOut(const Shape& obstacle, const Vector3f& position) const {
    const auto isObstacle = [&](const Shape& shape) { return &shape == &obstacle; };
    return GetScene()->GetWayOut(*GetShape(), position, isObstacle);
}

// Whether no script moves the capsule, so that nothing pushes it. A crowd may take turns: each is then moved
// only once in a few frames.
bool CapsuleController::IsWaiting() const {
    constexpr uint32_t kMostFramesPerMove = 4;
    return GetScene()->GetFrameCount() >= m_FrameOfMove + kMostFramesPerMove;
}

void CapsuleController::GiveWay(const Shape& pusher) {
    GiveWay(pusher, pusher.GetActor().GetDisplacement(m_PositionInLastStep));
}

void CapsuleController::GiveWay(const Shape& pusher, const Vector3f& moved) {
    if (moved == Vector3f::zero || IsWaiting()) return;
    // Seen from the obstacle, it is the capsule that has moved.
    const Vector3f start = m_PositionInLastStep + moved, way = GetPosition() + m_Push - start;
    // Most parts of a ship are far from each sailor.
    const AABB passed{start + way / 2, GetShape()->GetBounds().m_Extent + Abs(way / 2)};
    if (!IntersectAABBAABB(pusher.GetBounds(), passed) || !IsObstacle(pusher) ||
        FindCarrier() == &pusher.GetActor())
        return;
    const ShapeFilter isPusher = [&](const Shape& shape) { return &shape == &pusher; };
    SweepHit hit;
    // A door that snaps open takes nobody along. Near its hinge, half the length of a jump is one already.
    const float jump = GetScene()->GetJumpInFrame() / 2;
    if (std::max(Magnitude(way), Magnitude(moved)) > jump ||
        !GetScene()->Sweep(*GetShape(), start, way, isPusher, hit))
        return;
    // LeaveOverlaps deals with what comes from above, and with what overlapped the capsule before it moved,
    // as doors do that are parts of something larger and move by themselves. Who is pushed here touches the
    // pusher from then on, and does not overlap it.
    const bool wasOverlapping = Magnitude(GetWayOut(pusher, start)) > kGap;
    if (wasOverlapping || hit.normal.y < -kSteepNormalY) return;
    const ShapeFilter standsStill = [&](const Shape& shape) {
        return shape.GetActor().StandsStill() && IsObstacle(shape);
    };
    // What slides along the obstacle is not taken along. A lift may rise past the capsule's middle before the
    // next move, and the shortest way out would then lead down.
    const bool isLift = hit.normal.y > kSteepNormalY;
    const Vector3f aside = isLift ? Vector3f::yAxis : NormalizeVector3fSafe({hit.normal.x, 0, hit.normal.z});
    const float distance = std::max(Dot(-way, aside) * (1 - hit.fraction), 0.0f);
    CapsuleWalk walk = StartWalk(GetPosition() + m_Push);
    StepAside(walk, aside * distance, standsStill);
    m_Push = walk.position - GetPosition();
}

void CapsuleController::StepAside(CapsuleWalk& walk, const Vector3f& push,
                                  const ShapeFilter& standsInTheWay) {
    CapsuleWalk aside = walk;
    aside.isObstacle = standsInTheWay;
    // What rises lifts the capsule, unless the ceiling is too low.
    const bool isLifted = aside.IsWithinSlopeLimit(NormalizeVector3fSafe(push));
    const Vector3f rise{0, isLifted ? SqrMagnitude(push) / push.y : 0, 0};
    if (!isLifted || aside.Slide(rise)) {
        aside.Stride(push);
    } else {
        // Over an edge, the rise for a slope is too much, and the capsule comes back down onto it.
        SweepHit top;
        aside.isObstacle = walk.isObstacle;
        aside.Advance(-rise, top);
    }
    const Vector3f back = walk.position - aside.position;
    walk.position = aside.position;
    walk.footing = aside.footing;
    // Ramps and low steps that come towards the capsule get below it, as if it walked on.
    walk.ClimbStep(aside.position, {back.x, 0, back.z});
    m_Footing = walk.footing;
}

void CapsuleController::FinishStep() {
    // A truck does not stop at who stands on it, and its walls take him along.
    AABB bounds = GetShape()->GetBounds();
    bounds.m_Center += m_Push;
    for (const Actor* actor : GetScene()->FindMoving(bounds)) {
        if (!GoesAlong(*this, *actor)) continue;
        const Vector3f moved = static_cast<const Body*>(actor)->GetMoveInStep(m_PositionInLastStep);
        for (const std::unique_ptr<Shape>& shape : actor->GetShapes()) GiveWay(*shape, moved);
    }
    if (IsWaiting()) m_Push = {};
    m_PositionInLastStep = GetPosition() + m_Push;
}

// A lift or a door may have moved into the capsule since the last move, and must not push it through the
// ground or a wall. Dynamic bodies are left out, unless they carry the capsule: the next step pushes them out
// of it instead.
Vector3f CapsuleController::LeaveOverlaps() {
    // Whom a new character replaces may still be there until the end of the frame.
    const bool isNew = IsNew();
    const auto isCharacter = [](const Shape& shape) { return shape.GetActor().AsCharacter() != nullptr; };
    // Who is in two others would be pushed to and fro between them.
    bool isPushed = false;
    const ShapeFilter pushes = [&](const Shape& shape) {
        if (isCharacter(shape) && (isNew || isPushed)) return false;
        return (!shape.GetActor().IsDynamic() || GoesAlong(*this, shape.GetActor())) && IsObstacle(shape);
    };
    const Vector3f start = GetPosition() + m_Push;
    if (GetScene()->GetWayOut(*GetShape(), start, pushes) == Vector3f::zero) return start;
    // The shortest way out may lead through what a script has just moved into the capsule.
    const Vector3f toCap{0, m_Settings.height / 2, 0};
    std::vector<Shape*> movers;
    GetScene()->FindOverlaps(start - toCap, start + toCap, m_Settings.radius, kAllLayers, movers);
    for (const Shape* mover : movers) GiveWay(*mover);
    CapsuleWalk walk = StartWalk(GetPosition() + m_Push);
    // What the capsule is in does not stop it on its way out, nor do other characters: they leave it in turn.
    const ShapeFilter isOutside = [&](const Shape& shape) {
        return pushes(shape) && !isCharacter(shape) && GetWayOut(shape, walk.position) == Vector3f::zero;
    };
    for (int i = 0; i < kMaxPushes; ++i) {
        const Vector3f push = GetScene()->GetWayOut(*GetShape(), walk.position, pushes);
        if (push == Vector3f::zero) break;
        StepAside(walk, push, isOutside);
        isPushed = true;
    }
    // For the next step, what the capsule has left did not overlap it before.
    m_PositionInLastStep = walk.position;
    return walk.position;
}

}  // namespace PhysicsKit
