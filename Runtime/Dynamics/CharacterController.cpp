#include "Runtime/Dynamics/CharacterController.h"

#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/ColliderSize.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(CharacterController)

static ControllerHitReporter s_ReportHit = nullptr;
// Set while UpdateControllers writes to the transforms.
static bool s_IsWritingBack = false;

void SetControllerHitReporter(ControllerHitReporter reporter) {
    s_ReportHit = reporter;
}

static IntrusiveList<CharacterController>& GetActiveControllers() {
    static IntrusiveList<CharacterController> controllers;
    return controllers;
}

CharacterController::CharacterController(ObjectCreationMode mode) : Collider(mode), m_ActiveNode(this) {}

CharacterController::~CharacterController() = default;

template <class Context>
void CharacterController::Transfer(Context& transfer) {
    // A character has neither material nor trigger.
    Component::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_Height, "m_Height", kMetaSetting);
    transfer.Transfer(m_Radius, "m_Radius", kMetaSetting);
    transfer.Transfer(m_SlopeLimit, "m_SlopeLimit", kMetaSetting);
    transfer.Transfer(m_StepOffset, "m_StepOffset", kMetaSetting);
    transfer.Transfer(m_SkinWidth, "m_SkinWidth", kMetaSetting);
    transfer.Transfer(m_MinMoveDistance, "m_MinMoveDistance");
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_ENGINE_FIELDS(CharacterController)

void CharacterController::ApplyDefaults() {
    const Vector3f corner = GetRenderedBounds(kUnitCubeExtent).GetMax();
    m_SkinWidth = std::max(kSkinWidthPerRadius * std::max(corner.x, corner.z), kMinSkinWidth);
    ApplySettings();
}

// ---- The capsule

// The offset is not rotated: the capsule is always upright.
Vector3f CharacterController::GetWorldCenterOffset() const {
    return Scale(GetTransform().GetLossyScale(), m_Center);
}

// A carrier that is interpolated is shown behind its colliders, and the character with it. Returns false
// where there is none.
bool CharacterController::FindCarrierPoses(PhysicsKit::Pose& shown, PhysicsKit::Pose& simulated) const {
    const PhysicsKit::Body* carrier = m_Controller->FindCarrier();
    if (!carrier || carrier->GetRigidbody()->GetInterpolation() == kInterpolateNone) return false;
    FindSibling<Transform>(*carrier->GetRigidbody())->GetPositionAndRotation(shown.position, shown.rotation);
    simulated = carrier->GetPose();
    return shown != simulated;
}

Vector3f CharacterController::ToShown(const Vector3f& point) const {
    PhysicsKit::Pose shown, simulated;
    if (!FindCarrierPoses(shown, simulated)) return point;
    return shown.TransformPoint(simulated.InverseTransformPoint(point));
}

Vector3f CharacterController::ToSimulated(const Vector3f& point) const {
    PhysicsKit::Pose shown, simulated;
    if (!FindCarrierPoses(shown, simulated)) return point;
    return simulated.TransformPoint(shown.InverseTransformPoint(point));
}

Vector3f CharacterController::GetCapsulePosition() const {
    return ToSimulated(GetTransform().GetPosition() + GetWorldCenterOffset());
}

PhysicsKit::ControllerSettings CharacterController::GetSettings() const {
    const PhysicsKit::CapsuleGeometry capsule =
        ScaleCapsule(m_Radius, m_Height, GetTransform().GetLossyScale());
    // Nobody gets onto what is higher than himself.
    const float highestStep = capsule.height + 2 * capsule.radius;
    return {capsule.radius, capsule.height, std::cos(m_SlopeLimit * kRadiansPerDegree),
            std::min(m_StepOffset, highestStep), m_SkinWidth};
}

void CharacterController::CreateShape() {
    ReleaseShape();
    GameObject& gameObject = *GetGameObject();
    m_Controller = std::make_unique<PhysicsKit::CapsuleController>(
        GetTransform().GetPosition() + GetWorldCenterOffset(), GetSettings(), this, gameObject.GetLayer());
    SetShape(m_Controller->GetShape());
    if (!GetShape()) {
        m_Controller.reset();
        return;
    }
    m_Controller->SetDetectsCollisions(m_DetectCollisions);
    OnEventInterestChanged(gameObject.GetEventInterestMask());
    m_Controller->EnterScene(GetPhysicsScene());
    GetActiveControllers().Append(m_ActiveNode);
}

void CharacterController::ReleaseShape() {
    m_ActiveNode.Unlink();
    SetShape(nullptr);
    m_Controller.reset();
}

void CharacterController::ApplySettings() {
    if (m_Controller) m_Controller->SetSettings(GetSettings());
}

void CharacterController::OnTransformChanged(TransformChange changes) {
    if (s_IsWritingBack) return;
    if (!m_Controller) {
        // The capsule was refused for a scale that is not finite.
        if (IsGameObjectActive()) CreateShape();
        return;
    }
    if (changes & kScaleChanged) ApplySettings();
    if (!(changes & kPositionChanged)) return;
    const Vector3f lastPlace = std::exchange(m_LocalPosition, GetTransform().GetLocalPosition());
    if (PhysicsMovesTransforms::IsActive()) return m_Controller->FollowCarrier({GetCapsulePosition()});
    m_Controller->SetPose({GetCapsulePosition()});
    // Whom only his parent takes along goes on falling.
    if (m_LocalPosition != lastPlace) m_VerticalSpeed = 0;
}

// ---- Moving

// A parent that is a character itself moves without a notification.
void CharacterController::FollowParent() {
    if (!GetTransform().GetParent()) return;
    const Vector3f position = GetCapsulePosition();
    if (position != m_Controller->GetPosition()) m_Controller->SetPose({position});
}

PhysicsKit::CollisionSide CharacterController::Move(const Vector3f& displacement) {
    if (!m_Controller) return {};
    FollowParent();
    const Vector3f start = m_Controller->GetPosition();
    std::vector<PhysicsKit::ControllerHit> hits;
    const PhysicsKit::CollisionSide flags = m_Controller->Move(displacement, m_MinMoveDistance, hits);
    const Vector3f end = m_Controller->GetPosition();

    m_CollisionFlags = flags;
    if ((flags & PhysicsKit::kBelow) && m_VerticalSpeed < 0) m_VerticalSpeed = 0;
    m_Velocity = (end - start) * GetTimeManager().GetInverseDeltaTime();
    // Other components are notified once a frame, however often the character moves.
    GetTransform().SetPositionSilently(ToShown(end) - GetWorldCenterOffset());
    GetTransform().InvalidateWorldMatrixCache();
    m_LocalPosition = GetTransform().GetLocalPosition();
    // This comes last: a script may move or destroy the character.
    ReportHits(hits);
    return flags;
}

// Brings the body up to the speed at which the character walks into it, as his carrier sees it.
static void Push(PhysicsKit::Body& body, const PhysicsKit::ControllerHit& hit,
                 const PhysicsKit::Body* carrier) {
    const float speed = hit.length * GetTimeManager().GetInverseDeltaTime();
    const Vector3f carried = carrier ? carrier->GetVelocityAt(hit.point) : Vector3f::zero;
    const float missing = speed - Dot(body.GetVelocityAt(hit.point) - carried, hit.direction);
    if (missing > 0)
        body.AddForceAt(hit.direction * (missing * body.GetMass()), hit.point, PhysicsKit::kImpulse);
}

void CharacterController::ReportHits(const std::vector<PhysicsKit::ControllerHit>& hits) {
    if (!s_ReportHit) return;
    // The shapes may not outlive the first script call.
    std::vector<Collider*> colliders;
    for (const PhysicsKit::ControllerHit& hit : hits) colliders.push_back(hit.shape->GetCollider());
    for (size_t i = 0; i < hits.size() && !IsDestroyed(); ++i) {
        Collider& collider = *colliders[i];
        if (collider.IsDestroyed() || collider.GetClassID() == kClassID) continue;
        const bool isPushed = s_ReportHit(*this, collider, hits[i]);
        Rigidbody* body = isPushed ? collider.GetRigidbody() : nullptr;
        if (body && m_Controller) Push(body->GetBody(), hits[i], m_Controller->FindCarrier());
    }
}

bool CharacterController::SimpleMove(const Vector3f& speed) {
    const float deltaTime = GetTimeManager().GetDeltaTime();
    m_VerticalSpeed += deltaTime * GetPhysicsManager().GetGravity().y;
    if (IsGrounded()) m_GroundedSpeed = speed;
    Move(Vector3f{m_GroundedSpeed.x, m_VerticalSpeed, m_GroundedSpeed.z} * deltaTime);
    return IsGrounded();
}

bool CharacterController::IsGrounded() const {
    return (m_CollisionFlags & PhysicsKit::kBelow) != 0;
}

bool CharacterController::IsAnyActive() {
    return !GetActiveControllers().IsEmpty();
}

const PhysicsKit::Actor* CharacterController::GetActor() const {
    return m_Controller.get();
}

void CharacterController::UpdateControllers() {
    s_IsWritingBack = true;
    for (CharacterController& character : GetActiveControllers()) {
        character.FollowParent();
        character.GetTransform().NotifyChanged(kPositionChanged);
    }
    s_IsWritingBack = false;
}

// ---- Settings

void CharacterController::SetCenter(const Vector3f& center) {
    m_Center = center;
    if (m_Controller) CreateShape();
    MarkChanged();
}

void CharacterController::SetDetectCollisions(bool detectCollisions) {
    m_DetectCollisions = detectCollisions;
    if (m_Controller) m_Controller->SetDetectsCollisions(detectCollisions);
}
