#include "Runtime/Dynamics/Rigidbody.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/Joint.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

using PhysicsKit::ForceMode;
using PhysicsKit::Pose;

IMPLEMENT_ENGINE_CLASS(Rigidbody, &Rigidbody::InitializeClass)
REQUIRE_COMPONENT(Rigidbody, Transform)

RigidbodiesByDepth& GetRigidbodiesByDepth() {
    static RigidbodiesByDepth bodies;
    return bodies;
}

PhysicsKit::ContactEvent GetContactEvents(EventInterest interest) {
    using namespace PhysicsKit;
    if (interest & kInterestCollisionStay) return kContactStarted | kContactEnded | kContactPersists;
    if (interest & kInterestCollisionEnterExit) return kContactStarted | kContactEnded;
    return kNoContactEvents;
}

Rigidbody::Rigidbody(ObjectCreationMode mode) : Component(mode), m_DepthNode(this) {}

Rigidbody::~Rigidbody() = default;

void Rigidbody::Withdraw() {
    Super::Withdraw();
    ReleaseShapes();
    m_Body.reset();
    UpdateListMembership();
}

void Rigidbody::InitializeClass() {
    AddMessageHandler<Rigidbody, &Rigidbody::OnTransformChanged>(kOnTransformChanged);
}

template <class Context>
void Rigidbody::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Mass, "m_Mass", kMetaSetting);
    transfer.Transfer(m_Drag, "m_Drag", kMetaSetting);
    transfer.Transfer(m_AngularDrag, "m_AngularDrag", kMetaSetting);
    transfer.Transfer(m_UseGravity, "m_UseGravity", kMetaSetting);
    transfer.Transfer(m_IsKinematic, "m_IsKinematic");
    transfer.Transfer(m_Interpolate, "m_Interpolate");
    transfer.Transfer(m_FreezeRotation, "m_FreezeRotation");
}
IMPLEMENT_ENGINE_FIELDS(Rigidbody)

Transform& Rigidbody::GetTransform() const {
    return *FindSibling<Transform>(*this);
}

// Only a damaged file has a game object without a transform.
bool Rigidbody::HasTransform() const {
    return FindSibling<Transform>(*this) != nullptr;
}

// ---- Lifetime

PhysicsKit::Body& Rigidbody::GetBody() {
    if (!m_Body) Create(IsGameObjectActive());
    m_Body->ApplyMassRequest();
    return *m_Body;
}

const PhysicsKit::Actor* Rigidbody::GetActor() const {
    return m_Body && m_Body->GetScene() ? m_Body.get() : nullptr;
}

void Rigidbody::Create(bool isInScene) {
    const bool isNew = !m_Body;
    if (!isNew && isInScene == (m_Body->GetScene() != nullptr)) return;
    if (isNew) {
        m_Body = std::make_unique<PhysicsKit::Body>(this, GetPhysicsScene().settings);
        ApplySettings();
    } else {
        ReleaseShapes();
    }
    if (isInScene) {
        m_Body->EnterScene(GetPhysicsScene());
        OnEventInterestChanged(GetGameObject()->GetEventInterestMask());
    } else {
        m_Body->LeaveScene();
    }
    UpdateListMembership();
}

// The colliders attach to a body further up, or become static.
void Rigidbody::ReleaseShapes() {
    if (!m_Body) return;
    std::vector<Collider*> colliders;
    for (const auto& shape : m_Body->GetShapes()) colliders.push_back(shape->GetCollider());
    m_IsReleasing = true;
    for (Collider* collider : colliders) collider->ReleaseShape();
    for (Collider* collider : colliders)
        if (collider->IsGameObjectActive()) collider->ChangeBody();
    m_IsReleasing = false;
}

void Rigidbody::UpdateListMembership() {
    m_DepthNode.Unlink();
    if (!m_Body || !m_Body->GetScene() || !HasTransform()) return;
    RigidbodiesByDepth& bodies = GetRigidbodiesByDepth();
    const size_t depth = static_cast<size_t>(GetTransform().GetDepth()), last = bodies.size() - 1;
    if (depth >= last) {
        ReportError("Too deep hierarchy to perform rigidbody ordering. Nested rigidbodies might look strange",
                    this);
    }
    bodies[std::min(depth, last)].Append(m_DepthNode);
}

void Rigidbody::OnDataReady(DataReadyMode) {
    if (!HasTransform()) return;
    Create(IsGameObjectActive());
    ApplySettings();
    if (IsGameObjectActive()) SyncActorPose();
}

void Rigidbody::OnGameObjectActivated() {
    if (!HasTransform()) return;
    Create(true);
    GetTransform().DispatchMessageToHierarchy(kForceRecreateCollider, {});
    SyncActorPose();
    Orvel::Joint::ConnectWaitingJoints(*this);
}

void Rigidbody::OnGameObjectDeactivated(DeactivationMode) {
    // The body comes back where its transform is, and a script may just have placed it elsewhere. Others stay
    // where they are shown: parts are shown together.
    if (m_DepthNode.IsLinked() && m_SkipsInterpolation) WriteBackPose();
    Create(false);
}

void Rigidbody::OnEventInterestChanged(EventInterest mask) {
    if (m_Body) m_Body->SetContactEvents(GetContactEvents(mask));
}

void Rigidbody::ApplySettings() {
    ApplyMass();
    m_Body->SetLinearDamping(m_Drag);
    m_Body->SetAngularDamping(m_AngularDrag);
    m_Body->SetUsesGravity(m_UseGravity);
    m_Body->SetKinematic(m_IsKinematic);
    m_Body->SetRotationFrozen(m_FreezeRotation);
    LetTransformLead();
}

// ---- Mass and settings

void Rigidbody::SetMass(float mass) {
    m_Mass = mass;
    ApplyMass();
    MarkChanged();
}

void Rigidbody::ApplyMass() {
    if (!m_HasAutomaticMass || !GetBody().UpdateMassFromShapes(0, m_Mass)) GetBody().SetMass(m_Mass);
}

void Rigidbody::SetDensity(float density) {
    if (GetBody().UpdateMassFromShapes(density, 0)) m_Mass = m_Body->GetMass();
    MarkChanged();
}

PhysicsKit::Shape* Rigidbody::AddShape(const PhysicsKit::ShapeDescription& description) {
    Create(true);
    PhysicsKit::Shape* shape = m_Body->AddShape(description);
    if (shape && !shape->IsTrigger()) RedistributeMass();
    return shape;
}

void Rigidbody::RedistributeMass() {
    if (!m_HasAutomaticMass) return;
    const auto isSolid = [](const auto& shape) { return !shape->IsTrigger(); };
    if (std::ranges::any_of(m_Body->GetShapes(), isSolid)) return m_Body->RequestMassFromShapes();
    // Without solid shapes it is like a new body.
    m_Body->ApplyMassRequest();
    m_Body->SetCenterOfMass({});
    m_Body->SetInertiaRotation(Quaternionf::identity);
    m_Body->SetInertia(Vector3f::one);
}

void Rigidbody::SetDrag(float drag) {
    m_Drag = drag;
    GetBody().SetLinearDamping(drag);
    MarkChanged();
}

void Rigidbody::SetAngularDrag(float drag) {
    m_AngularDrag = drag;
    GetBody().SetAngularDamping(drag);
    MarkChanged();
}

void Rigidbody::SetUseGravity(bool useGravity) {
    m_UseGravity = useGravity;
    GetBody().SetUsesGravity(useGravity);
    if (useGravity) m_Body->WakeUp();
    MarkChanged();
}

void Rigidbody::SetIsKinematic(bool isKinematic) {
    if (isKinematic == m_IsKinematic) return;
    GetBody().SetKinematic(isKinematic);
    // A script may just have placed the body, and from now on that follows the transform.
    if (isKinematic && m_DepthNode.IsLinked()) WriteBackPose();
    m_IsKinematic = isKinematic;
    LetTransformLead();
    MarkChanged();
}

void Rigidbody::SetFreezeRotation(bool freezeRotation) {
    m_FreezeRotation = freezeRotation;
    GetBody().SetRotationFrozen(freezeRotation);
    MarkChanged();
}

void Rigidbody::SetCenterOfMass(const Vector3f& center) {
    m_HasAutomaticMass = false;
    GetBody().SetCenterOfMass(center);
}

void Rigidbody::SetInertiaTensor(const Vector3f& inertia) {
    m_HasAutomaticMass = false;
    GetBody().SetInertia(inertia);
}

void Rigidbody::SetInertiaTensorRotation(const Quaternionf& rotation) {
    m_HasAutomaticMass = false;
    GetBody().SetInertiaRotation(rotation);
}

void Rigidbody::SetInterpolation(RigidbodyInterpolation interpolation) {
    m_Interpolate = interpolation;
    m_SkipsInterpolation = true;
}

// ---- Motion

void Rigidbody::Place(const Pose& pose, bool isTeleport) {
    if (IsCharacter()) return GetTransform().SetPositionAndRotation(pose.position, pose.rotation);
    if (isTeleport) {
        GetBody().SetPose(pose);
        m_SkipsInterpolation = true;
    } else {
        GetBody().MoveTo(pose);
    }
    m_Leader = PoseLeader::kBody;
}

// These two let the body go on to where MoveRotation or MovePosition has sent it.
void Rigidbody::SetPosition(const Vector3f& position) {
    const Quaternionf present = GetRotation(), target = GetTargetPose().rotation;
    Place({position, present}, true);
    if (target != present) MoveRotation(target);
}

void Rigidbody::SetRotation(const Quaternionf& rotation) {
    const Vector3f present = GetPosition(), target = GetTargetPose().position;
    Place({present, QuaternionNormalize(rotation)}, true);
    if (target != present) MovePosition(target);
}

void Rigidbody::MovePosition(const Vector3f& position) {
    Place({position, GetTargetPose().rotation}, false);
}

void Rigidbody::MoveRotation(const Quaternionf& rotation) {
    Place({GetTargetPose().position, QuaternionNormalize(rotation)}, false);
}

// Scripts that push in each frame's Update do so in a pause too. All these forces together would fling the
// body away when time goes on, so those of each frame replace those of the frames before.
PhysicsKit::Body& Rigidbody::GetBodyToPush(ForceMode mode) {
    PhysicsKit::Body& body = GetBody();
    const TimeManager& time = GetTimeManager();
    if (time.GetDeltaTime() != 0 || IsImpulse(mode)) return body;
    if (std::exchange(m_LastPushInPause, time.GetFrameCount()) != time.GetFrameCount()) body.ClearForces();
    return body;
}

void Rigidbody::AddForce(const Vector3f& force, ForceMode mode) {
    GetBodyToPush(mode).AddForce(force, mode);
}

void Rigidbody::AddRelativeForce(const Vector3f& force, ForceMode mode) {
    AddForce(QuaternionRotateVector(GetRotation(), force), mode);
}

void Rigidbody::AddTorque(const Vector3f& torque, ForceMode mode) {
    GetBodyToPush(mode).AddTorque(torque, mode);
}

void Rigidbody::AddRelativeTorque(const Vector3f& torque, ForceMode mode) {
    AddTorque(QuaternionRotateVector(GetRotation(), torque), mode);
}

void Rigidbody::AddForceAtPosition(const Vector3f& force, const Vector3f& position, ForceMode mode) {
    GetBodyToPush(mode).AddForceAt(force, position, mode);
}

Vector3f Rigidbody::ClosestPointOnBounds(const Vector3f& point, float& squaredDistance) {
    const PhysicsKit::Body& body = GetBody();
    Vector3f closest = body.GetPose().TransformPoint(body.GetCenterOfMass());
    squaredDistance = SqrMagnitude(point - closest);
    bool isFirst = true;
    for (const auto& shape : body.GetShapes()) {
        Vector3f candidate;
        float distance = 0;
        AABB::SqrDistanceAndClosestPoint(point, shape->GetBounds(), candidate, distance);
        if (!isFirst && !(distance < squaredDistance)) continue;
        isFirst = false;
        closest = candidate;
        squaredDistance = distance;
    }
    return closest;
}

void Rigidbody::AddExplosionForce(float force, const Vector3f& position, float radius, float upwardsModifier,
                                  ForceMode mode) {
    const Vector3f origin = position - Vector3f{0, upwardsModifier, 0};
    float squaredDistance = 0, ignored = 0;
    Vector3f closest = ClosestPointOnBounds(position, squaredDistance);
    if (upwardsModifier != 0) closest = ClosestPointOnBounds(origin, ignored);

    const float share =
        radius > Vector3f::epsilon ? 1 - std::clamp(std::sqrt(squaredDistance) / radius, 0.0f, 1.0f) : 1;
    const Vector3f offset = closest - origin;
    const Vector3f direction =
        Magnitude(offset) > Vector3f::epsilon ? NormalizeVector3f(offset) : Vector3f::yAxis;
    AddForceAtPosition(direction * (force * share), closest, mode);
}
