#include "Runtime/Dynamics/Kit/CapsuleController.h"

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// The capsule stops this many metres from an obstacle, so that the next move does not start inside it.
constexpr float kGap = 0.005f;
// How many metres a capsule may sink with the ground in one move.
constexpr float kLongestSink = 0.25f;
// As a share of the radius. What has moved by less since the last step pushes the capsule by overlapping it.
constexpr float kShortestPush = 0.05f;
// In seconds. Who has not been moved for longer than a frame and a step waits, and is pushed by nothing.
constexpr float kLongestStep = 0.034f;
constexpr int kMaxSlides = 5;
constexpr int kMaxPushes = 4;
// In square metres. Less than this is left of a move only by rounding.
constexpr float kMinSquaredMove = 1e-10f;
// Hits on one shape are reported once for each direction of movement.
constexpr float kSameDirectionCosine = 0.99f;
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
// Who still falls by more than this share of the way slides along a wall, which leans back by up to 30
// degrees.
constexpr float kSteepestGround = 0.75f;
// Sliding up an edge at more than 45 degrees would take most of the speed, so it is climbed as a step.
constexpr float kSteepNormalY = 0.707f;

// The gap belongs to the size that a game gives, so that who is as high as a door gets through it.
static CapsuleGeometry MakeGeometry(const ControllerSettings& settings) {
    return {settings.radius - std::min(kGap, settings.radius / 10), settings.height};
}

CapsuleController::CapsuleController(const Vector3f& position, const ControllerSettings& settings,
                                     Collider* collider, uint32_t layer)
    : Actor(Pose{position}), m_Settings(settings), m_Position(position), m_PositionInLastStep(position) {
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

static void AddHit(std::vector<ControllerHit>& hits, const SweepHit& hit, const Vector3f& direction,
                   float length) {
    const auto isKnown = [&](const ControllerHit& other) {
        return other.shape == hit.shape && Dot(other.direction, direction) > kSameDirectionCosine;
    };
    if (std::any_of(hits.begin(), hits.end(), isKnown)) return;
    hits.push_back({hit.shape, hit.point, hit.normal, direction, length});
}

CollisionSide CapsuleController::Move(const Vector3f& displacement, float minimumDistance,
                                      std::vector<ControllerHit>& hits) {
    hits.clear();
    if (!GetScene() || !IsFinite(displacement) || Magnitude(displacement) < minimumDistance) return {};
    m_Position = GetPosition() + m_Push;
    m_IdleTime = 0;
    LeaveOverlaps();
    FindHighestStep();

    CollisionSide sides = {};
    if (displacement.y > 0 && Rise(displacement.y, hits)) sides |= kAbove;
    const Vector3f stride{displacement.x, 0, displacement.z};
    if (stride != Vector3f::zero && Stride(stride, hits)) sides |= kSides;
    m_GroundAboveFeet = 0;
    m_IsOnGround = displacement.y <= 0 && Fall(-displacement.y, hits);
    if (m_IsOnGround) sides |= kBelow;
    m_Push = {};
    SetPose({m_Position});
    // The capsule stops at bodies, and only scripts decide whether it pushes them.
    ForgetDisplacement();
    return sides;
}

// Nothing moves the capsule within a step. So the wagon on which it stands would stop at it like at a rock.
bool CapsuleController::IsAttachedTo(const Actor& other) const {
    if (!other.IsDynamic()) return false;
    const bool isGround =
        m_IsOnGround && std::ranges::any_of(other.GetShapes(), [&](const std::unique_ptr<Shape>& shape) {
            return shape->GetNumber() == m_GroundNumber && StandsWhereItLanded(*shape);
        });
    return isGround || (other.GetRigidbody() && m_IsCompanion(*other.GetRigidbody()));
}

// Scripts may have put the capsule elsewhere since its last move, or may take it along with the ground.
bool CapsuleController::StandsWhereItLanded(const Shape& ground) const {
    const Vector3f carried =
        ground.GetWorldPose().TransformPoint(m_GroundPose.InverseTransformPoint(m_Position));
    const auto isNear = [&](const Vector3f& place) {
        return Magnitude(GetPosition() - place) <= m_Settings.skinWidth;
    };
    return isNear(m_Position) || isNear(carried);
}

void CapsuleController::PrepareStep() {
    m_Carrier = m_FindCarrier();
    m_CarrierVelocity = m_Carrier ? m_Carrier->GetVelocityAt(GetPosition()) : Vector3f::zero;
}

void CapsuleController::SetPose(const Pose& pose) {
    // Scripts and parents may take the capsule along with what pushes it, which then has less left to push.
    const Vector3f way = pose.position - GetPosition();
    const float square = SqrMagnitude(way);
    if (GetScene() && std::sqrt(square) > GetScene()->GetLongestMove()) m_Push = {};
    if (square > 0) m_Push -= way * std::clamp(Dot(m_Push, way) / square, 0.0f, 1.0f);
    Actor::SetPose(pose);
    if (IsNew()) m_PositionInLastStep = GetPosition();
}

Vector3f CapsuleController::GetWayOut(const Shape& obstacle, const Vector3f& position) const {
    const auto isObstacle = [&](const Shape& shape) { return &shape == &obstacle; };
    return GetScene()->GetWayOut(*GetShape(), position, isObstacle);
}

// Whether no script moves the capsule.
bool CapsuleController::IsWaiting() const {
    return m_IdleTime > GetScene()->frameTime + kLongestStep;
}

void CapsuleController::GiveWay(const Shape& pusher) {
    GiveWay(pusher, pusher.GetActor().GetDisplacement(m_PositionInLastStep));
}

void CapsuleController::GiveWay(const Shape& pusher, const Vector3f& moved) {
    if (IsWaiting() || !m_IsObstacle(pusher) || GetCarrier() == &pusher.GetActor()) return;
    const float longest = GetScene()->GetLongestMove();
    if (Magnitude(moved) < kShortestPush * m_Settings.radius || Magnitude(moved) > longest) return;
    // Seen from the obstacle, it is the capsule that has moved.
    const Vector3f start = m_PositionInLastStep + moved, way = GetPosition() + m_Push - start;
    const ShapeFilter isPusher = [&](const Shape& shape) { return &shape == &pusher; };
    SweepHit hit;
    if (Magnitude(way) > longest || !GetScene()->Sweep(*GetShape(), start, way, isPusher, hit)) return;
    // Lifts push by overlaps, and so do doors that are parts of something larger and move by themselves.
    const bool wasOverlapping = GetWayOut(pusher, start) != Vector3f::zero;
    if (wasOverlapping || std::abs(hit.normal.y) > kSteepNormalY) return;
    const ShapeFilter isObstacle = m_IsObstacle;
    const ShapeFilter standsInTheWay = [&](const Shape& shape) {
        return shape.GetActor().StandsStill() && isObstacle(shape);
    };
    const Vector3f lastMove = std::exchange(m_Position, GetPosition() + m_Push);
    FindHighestStep();
    // What slides along the obstacle is not taken along.
    const Vector3f sideways = NormalizeVector3fSafe({hit.normal.x, 0, hit.normal.z});
    StepAside(sideways * (std::max(Dot(-way, sideways) * (1 - hit.fraction), 0.0f) + kGap), standsInTheWay);
    m_Push = std::exchange(m_Position, lastMove) - GetPosition();
}

void CapsuleController::StepAside(const Vector3f& push, const ShapeFilter& standsInTheWay) {
    const ShapeFilter isObstacle = std::exchange(m_IsObstacle, standsInTheWay);
    const Vector3f start = m_Position;
    std::vector<ControllerHit> hits;
    // Ramps and low steps that come towards the capsule get below it, as if it walked on. A ramp lifts it,
    // unless the ceiling is too low.
    const bool isRamp = IsWithinSlopeLimit(NormalizeVector3fSafe(push));
    if (!isRamp || Slide({0, SqrMagnitude(push) / push.y, 0}, hits)) Stride(push, hits);
    m_IsObstacle = isObstacle;
    const Vector3f aside = m_Position, back = start - aside;
    ClimbStep(aside, {back.x, 0, back.z});
}

void CapsuleController::FinishStep(float deltaTime) {
    // A truck does not stop at who stands on it, and its walls take him along.
    for (const Actor* actor : GetScene()->FindMoving(GetShape()->GetBounds())) {
        const auto* body = dynamic_cast<const Body*>(actor);
        if (!body || !IsAttachedTo(*body)) continue;
        for (const std::unique_ptr<Shape>& shape : body->GetShapes())
            GiveWay(*shape, body->GetMoveInStep(m_PositionInLastStep));
    }
    if (IsWaiting()) m_Push = {};
    m_IdleTime += deltaTime;
    m_PositionInLastStep = GetPosition() + m_Push;
}

// A lift or a door may have moved into the capsule since the last move, and must not push it through the
// ground or a wall. Dynamic bodies are left out, unless they carry the capsule: the next step pushes them out
// of it instead.
void CapsuleController::LeaveOverlaps() {
    const ShapeFilter isObstacle = m_IsObstacle;
    // Whom a new character replaces may still be there until the end of the frame.
    const bool isNew = m_GroundNumber == 0;
    const auto isCharacter = [](const Shape& shape) {
        return dynamic_cast<const CapsuleController*>(&shape.GetActor()) != nullptr;
    };
    // Who is in two others would be pushed to and fro between them.
    bool isPushed = false;
    const ShapeFilter pushes = [&](const Shape& shape) {
        if (isCharacter(shape) && (isNew || isPushed)) return false;
        return (!shape.GetActor().IsDynamic() || IsAttachedTo(shape.GetActor())) && isObstacle(shape);
    };
    if (GetScene()->GetWayOut(*GetShape(), m_Position, pushes) == Vector3f::zero) return;
    // The shortest way out may lead through what a script has just moved into the capsule.
    const Vector3f toCap{0, m_Settings.height / 2, 0};
    std::vector<Shape*> movers;
    GetScene()->FindOverlaps(m_Position - toCap, m_Position + toCap, m_Settings.radius, kAllLayers, movers);
    for (const Shape* mover : movers) GiveWay(*mover);
    m_Position = GetPosition() + m_Push;
    // What the capsule is in does not stop it on its way out, nor do other characters: they leave it in turn.
    const ShapeFilter standsInTheWay = [&](const Shape& shape) {
        return pushes(shape) && !isCharacter(shape) && GetWayOut(shape, m_Position) == Vector3f::zero;
    };
    FindHighestStep();
    for (int i = 0; i < kMaxPushes; ++i) {
        const Vector3f push = GetScene()->GetWayOut(*GetShape(), m_Position, pushes);
        if (push == Vector3f::zero) break;
        StepAside(push, standsInTheWay);
        isPushed = true;
    }
}

bool CapsuleController::IsWithinSlopeLimit(const Vector3f& normal) const {
    return normal.y >= std::max(m_Settings.slopeLimit - kNormalTolerance, kWallNormalY);
}

// The side of a football is no ramp.
bool CapsuleController::IsWithinSlopeLimit(const Vector3f& normal, const Shape& shape) const {
    return IsWithinSlopeLimit(normal) && (normal.y >= kSteepNormalY || !shape.GetActor().IsDynamic());
}

// The normal of a contact is the capsule's. It tells the slope of a face, but on an edge it only tells how
// high the edge is. So this looks just below the contact for a slope that leads up to it.
bool CapsuleController::IsOnSlope(const SweepHit& hit) const {
    const Vector3f downhill = NormalizeVector3fSafe(hit.normal * hit.normal.y - Vector3f::yAxis);
    const Ray ray{hit.point + (hit.normal + downhill) * kProbeOffset, -hit.normal};
    RayHit surface;
    return GetScene()->RaycastShape(*hit.shape, ray, 2 * kProbeOffset, surface) &&
           IsWithinSlopeLimit(surface.normal, *hit.shape);
}

// The round end of the capsule must not get on top of edges above the step offset. A steep normal alone
// proves no ground either: that of a wall which the capsule touches is inexact.
bool CapsuleController::IsWalkable(const SweepHit& hit) const {
    if (!IsWithinSlopeLimit(hit.normal, *hit.shape)) return false;
    const bool isLowAndFlat = hit.point.y <= m_HighestStep && hit.normal.y >= kSteepNormalY;
    return isLowAndFlat || IsOnSlope(hit) || IsEdgeOfStep(hit);
}

// Whether there is ground to stand on right behind the contact, within the step offset. Several distances are
// tried, for a rounded step is still steep near its edge.
bool CapsuleController::FindTopOfStep(const SweepHit& hit, RayHit& top) const {
    if (hit.normal.y < -kNormalTolerance || hit.point.y > m_HighestStep) return false;
    const Vector3f inwards = NormalizeVector3fSafe({-hit.normal.x, 0, -hit.normal.z});
    const Vector3f above{hit.point.x, m_HighestStep, hit.point.z};
    for (float offset = kProbeOffset; offset < m_Settings.radius; offset *= 2) {
        const Ray ray{above + inwards * offset, -Vector3f::yAxis};
        if (GetScene()->RaycastShape(*hit.shape, ray, m_HighestStep - hit.point.y + kProbeOffset, top) &&
            IsWithinSlopeLimit(top.normal, *hit.shape))
            return true;
    }
    return false;
}

bool CapsuleController::Advance(const Vector3f& displacement, SweepHit& hit) {
    hit = {};
    const bool isBlocked = GetScene()->Sweep(*GetShape(), m_Position, displacement, m_IsObstacle, hit);
    const float length = Magnitude(displacement);
    if (!isBlocked) {
        m_Position += displacement;
        return false;
    }
    // Measured along the displacement, the gap grows as the approach becomes more glancing.
    const float approach = std::max(-Dot(displacement, hit.normal) / length, kMinApproach);
    const float distance = std::max(hit.fraction * length - kGap / approach, 0.0f);
    m_Position += displacement * (distance / length);
    hit.fraction = distance / length;
    return true;
}

bool CapsuleController::Slide(Vector3f displacement, std::vector<ControllerHit>& hits) {
    const Vector3f wanted = displacement;
    bool isBlocked = false;
    Vector3f lastNormal;
    for (int i = 0; i < kMaxSlides && SqrMagnitude(displacement) > kMinSquaredMove; ++i) {
        SweepHit hit;
        if (!Advance(displacement, hit)) break;
        Vector3f normal = hit.normal;
        if (!IsWalkable(hit) || (normal.y < kSteepNormalY && !IsOnSlope(hit))) {
            isBlocked = true;
            AddHit(hits, hit, NormalizeVector3fSafe(wanted), Magnitude(wanted));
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
bool CapsuleController::Rise(float distance, std::vector<ControllerHit>& hits) {
    Vector3f displacement{0, distance, 0};
    SweepHit hit;
    for (int i = 0; i < kMaxSlides && Advance(displacement, hit); ++i) {
        if (hit.normal.y < -kSteepNormalY) {
            AddHit(hits, hit, Vector3f::yAxis, distance);
            return true;
        }
        displacement *= 1 - hit.fraction;
        displacement -= hit.normal * std::min(Dot(displacement, hit.normal), 0.0f);
    }
    return false;
}

void CapsuleController::FindHighestStep() {
    m_HighestStep = GetFeetHeight() + m_GroundAboveFeet + m_Settings.stepOffset + kGap;
}

bool CapsuleController::Stride(const Vector3f& displacement, std::vector<ControllerHit>& hits) {
    const Vector3f start = m_Position;
    if (!Slide(displacement, hits)) return false;
    ClimbStep(start, displacement);
    return true;
}

// Repeats a blocked move from above the step offset, and keeps the result if it lands on ground within reach.
void CapsuleController::ClimbStep(const Vector3f& start, const Vector3f& displacement) {
    const Vector3f blocked = std::exchange(m_Position, start);
    SweepHit hit;
    Advance({0, std::max(m_HighestStep - GetFeetHeight(), 0.0f) + kGap, 0}, hit);
    const Vector3f above = m_Position;
    std::vector<ControllerHit> hitsAbove;
    // A long stride may end on the next step but one, which is too high. Half of it ends before.
    for (const float share : {1.0f, 0.5f, 0.25f}) {
        m_Position = above;
        Slide(displacement * share, hitsAbove);
        if (Dot(m_Position - blocked, displacement) <= SqrMagnitude(displacement) * kMinClimbGain) break;
        // A very short move may only have come closer to the step, and finds nothing below.
        if (!Advance({0, start.y - above.y, 0}, hit) ||
            (hit.point.y <= m_HighestStep && (IsWalkable(hit) || IsEdgeOfStep(hit)))) {
            m_IsClimbing = true;
            return;
        }
    }
    m_Position = blocked;
}

// How far the ground at a hit has sunk since the last move, as a lift does.
float CapsuleController::GetSink(const SweepHit& hit) const {
    if (hit.shape->GetNumber() != m_GroundNumber) return 0;
    const Vector3f local = hit.shape->GetWorldPose().InverseTransformPoint(hit.point);
    return std::max(m_GroundPose.TransformPoint(local).y - hit.point.y, 0.0f);
}

// What a fall has hit, unless that is a loose thing that only leans against the feet of who stands on the
// floor.
const Shape& CapsuleController::FindGround(const Vector3f& start, float reach, const SweepHit& hit) const {
    if (!hit.shape->GetActor().IsDynamic()) return *hit.shape;
    const ShapeFilter isFirm = [&](const Shape& shape) {
        return !shape.GetActor().IsDynamic() && m_IsObstacle(shape);
    };
    SweepHit floor;
    const bool isAboveFloor = GetScene()->Sweep(*GetShape(), start, {0, -reach, 0}, isFirm, floor);
    // A board that lies on the floor carries who stands on it.
    return isAboveFloor && Dot(floor.normal, hit.normal) < kSameDirectionCosine ? *floor.shape : *hit.shape;
}

// Stops on walkable ground and slides down steeper ground. Returns whether there was any.
bool CapsuleController::Fall(float distance, std::vector<ControllerHit>& hits) {
    const Vector3f start = m_Position;
    const Vector3f down{0, -distance, 0};
    const float reach = distance + (m_IsOnGround ? m_Settings.skinWidth : 0);
    const bool wasClimbing = std::exchange(m_IsClimbing, false);
    if (reach == 0) return false;
    SweepHit hit;
    const float longestSink = m_IsOnGround ? kLongestSink : 0;
    if (!Advance({0, -reach - longestSink, 0}, hit) || start.y - m_Position.y > reach + GetSink(hit)) {
        m_Position = start + down;
        return false;
    }
    const Shape& ground = FindGround(start, reach, hit);
    m_GroundNumber = ground.GetNumber();
    m_GroundPose = ground.GetWorldPose();
    const bool isWalkable = IsWalkable(hit);
    // On an edge, scripts want to know on what the capsule stands.
    SweepHit reported = hit;
    RayHit top;
    const bool isOnStep = FindTopOfStep(hit, top);
    if (isOnStep) reported.normal = top.normal;
    AddHit(hits, reported, -Vector3f::yAxis, distance);
    m_IsClimbing = !isWalkable && wasClimbing && isOnStep;
    if (isWalkable || m_IsClimbing) {
        m_GroundAboveFeet = hit.point.y - GetFeetHeight();
        return true;
    }
    const Vector3f left = down - (m_Position - start);
    const Vector3f slope = left - hit.normal * Dot(left, hit.normal);
    if (left.y < 0 && SqrMagnitude(slope) > kMinSquaredMove && Advance(slope, hit) && IsWalkable(hit))
        m_GroundAboveFeet = hit.point.y - GetFeetHeight();
    // Who slides down a castle wall has no ground from which to jump on. In a ditch or on stairs he has.
    return isOnStep || start.y - m_Position.y <= distance * kSteepestGround;
}

}  // namespace PhysicsKit
