#include "Runtime/Dynamics/Kit/CapsuleController.h"

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Companions.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// How many metres a capsule may sink with the ground in one move.
constexpr float kLongestSink = 0.25f;
// Who still falls by more than this share of the way slides along a wall, which leans back by up to 30
// degrees.
constexpr float kSteepestGround = 0.75f;

// The gap belongs to the size that a game gives, so that who is as high as a door gets through it.
static CapsuleGeometry MakeGeometry(const ControllerSettings& settings) {
    return {settings.radius - std::min(kGap, settings.radius / 10), settings.height};
}

CapsuleController::CapsuleController(const Vector3f& position, const ControllerSettings& settings,
                                     Collider* collider, uint32_t layer)
    : Actor(Pose{position}), m_Settings(settings), m_LandingPlace(position), m_PositionInLastStep(position) {
    ShapeDescription description;
    description.geometry = MakeGeometry(settings);
    description.collider = collider;
    description.layer = layer;
    AddShape(description);
}

void CapsuleController::SetSettings(const ControllerSettings& settings) {
    m_Settings = settings;
    GetShape()->SetGeometry(MakeGeometry(settings));
}

CollisionSide CapsuleController::Move(const Vector3f& displacement, float minimumDistance,
                                      std::vector<ControllerHit>& hits) {
    hits.clear();
    if (!GetScene() || !IsFinite(displacement) || Magnitude(displacement) < minimumDistance) return {};
    m_FrameOfMove = GetScene()->GetFrameCount();
    CapsuleWalk walk = StartWalk(LeaveOverlaps());

    CollisionSide sides = {};
    if (displacement.y > 0 && walk.Rise(displacement.y)) sides |= kAbove;
    const Vector3f stride{displacement.x, 0, displacement.z};
    if (stride != Vector3f::zero && walk.Stride(stride)) sides |= kSides;
    walk.footing.groundAboveFeet = 0;
    m_IsOnGround = displacement.y <= 0 && Fall(walk, -displacement.y);
    if (m_IsOnGround) sides |= kBelow;
    hits = std::move(walk.hits);
    m_Footing = walk.footing;
    m_Push = {};
    m_LandingPlace = walk.position;
    SetPose({walk.position});
    // The capsule stops at bodies, and only scripts decide whether it pushes them.
    ForgetDisplacement();
    return sides;
}

const Body* CapsuleController::FindCarrier() const {
    const Actor* actor = GetParent();
    while (actor && actor->AsCharacter()) actor = actor->GetParent();
    return static_cast<const Body*>(actor);
}

// What is a part of the character does not stop him. Nor does a rope that is tied to him, where it ends
// within him. The deck to which he is tied does.
bool CapsuleController::IsObstacle(const Shape& shape) const {
    const Actor& actor = shape.GetActor();
    if (IsPartOf(actor, *this) || (IsPartOf(*this, actor) && IsWorn(shape, *this))) return false;
    if (!IsTiedTo(actor, *this)) return true;
    const Vector3f wayOut = GetWayOut(shape, GetPosition());
    return wayOut == Vector3f::zero || wayOut.y > kSteepNormalY * Magnitude(wayOut);
}

bool CapsuleController::StandsOn(const Actor& ground) const {
    return m_IsOnGround && std::ranges::any_of(ground.GetShapes(), [&](const std::unique_ptr<Shape>& shape) {
               return shape->GetNumber() == m_GroundNumber && StandsWhereItLanded(*shape);
           });
}

// Scripts may have put the capsule elsewhere since its last move, or may take it along with the ground.
bool CapsuleController::StandsWhereItLanded(const Shape& ground) const {
    const Vector3f carried =
        ground.GetWorldPose().TransformPoint(m_GroundPose.InverseTransformPoint(m_LandingPlace));
    const auto isNear = [&](const Vector3f& place) {
        return Magnitude(GetPosition() - place) <= m_Settings.skinWidth;
    };
    return isNear(m_LandingPlace) || isNear(carried);
}

CapsuleWalk CapsuleController::StartWalk(const Vector3f& start) const {
    return {*GetShape(), m_Settings, start, m_Footing,
            [this](const Shape& shape) { return IsObstacle(shape); }};
}

void CapsuleController::PrepareStep() {
    m_CarrierInStep = FindCarrier();
    m_CarrierVelocityInStep =
        m_CarrierInStep ? m_CarrierInStep->GetVelocityAt(GetPosition()) : Vector3f::zero;
}

// How far the ground at a hit has sunk since the last move, as a lift does.
float CapsuleController::GetSink(const SweepHit& hit) const {
    if (hit.shape->GetNumber() != m_GroundNumber) return 0;
    const Vector3f local = hit.shape->GetWorldPose().InverseTransformPoint(hit.point);
    return std::max(m_GroundPose.TransformPoint(local).y - hit.point.y, 0.0f);
}

// What a fall has hit, unless that is a loose thing that only leans against the feet of who stands on the
// floor.
SweepHit CapsuleController::FindGround(const Vector3f& start, float reach, const SweepHit& hit) const {
    if (!hit.shape->GetActor().IsDynamic()) return hit;
    const ShapeFilter isFirm = [&](const Shape& shape) {
        return !shape.GetActor().IsDynamic() && IsObstacle(shape);
    };
    SweepHit floor;
    const bool isAboveFloor = GetScene()->Sweep(*GetShape(), start, {0, -reach, 0}, isFirm, floor);
    // A board that lies on the floor carries who stands on it.
    return isAboveFloor && Dot(floor.normal, hit.normal) < kSameDirectionCosine ? floor : hit;
}

// Stops on walkable ground and slides down steeper ground. Returns whether there was any.
bool CapsuleController::Fall(CapsuleWalk& walk, float distance) {
    const Vector3f start = walk.position;
    const Vector3f down{0, -distance, 0};
    const float reach = distance + (m_IsOnGround ? m_Settings.skinWidth : 0);
    const bool wasClimbing = std::exchange(walk.footing.isClimbing, false);
    if (reach == 0) return false;
    SweepHit hit;
    const float longestSink = m_IsOnGround ? kLongestSink : 0;
    if (!walk.Advance({0, -reach - longestSink, 0}, hit) ||
        start.y - walk.position.y > reach + GetSink(hit)) {
        walk.position = start + down;
        return false;
    }
    const SweepHit ground = FindGround(start, reach, hit);
    m_GroundNumber = ground.shape->GetNumber();
    m_GroundPose = ground.shape->GetWorldPose();
    const bool isWalkable = walk.IsWalkable(hit);
    // On an edge, scripts want to know on what the capsule stands.
    SweepHit reported = hit;
    RayHit top;
    const bool isOnStep = walk.FindTopOfStep(hit, top);
    if (isOnStep) reported.normal = top.normal;
    walk.AddHit(reported, -Vector3f::yAxis, distance);
    // Who walks on loose boards does not touch the floor below them. What only leans against his feet lifts
    // them by less.
    constexpr float kThinnestBoard = 0.02f;  // in metres
    const float gap = ground.fraction * reach - (start.y - walk.position.y);
    if (ground.shape != hit.shape && gap < kThinnestBoard) walk.AddHit(ground, -Vector3f::yAxis, distance);
    walk.footing.isClimbing = !isWalkable && wasClimbing && isOnStep;
    if (isWalkable || walk.footing.isClimbing) {
        walk.footing.groundAboveFeet = hit.point.y - walk.GetFeetHeight();
        return true;
    }
    const Vector3f left = down - (walk.position - start);
    const Vector3f slope = left - hit.normal * Dot(left, hit.normal);
    if (left.y < 0 && SqrMagnitude(slope) > kMinSquaredMove && walk.Advance(slope, hit) &&
        walk.IsWalkable(hit))
        walk.footing.groundAboveFeet = hit.point.y - walk.GetFeetHeight();
    // Who slides down a castle wall has no ground from which to jump on. In a ditch or on stairs he has.
    return isOnStep || start.y - walk.position.y <= distance * kSteepestGround;
}

}  // namespace PhysicsKit
