#include "Runtime/Dynamics/Collider.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/GameObjectBounds.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicMaterial.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Assert.h"
#include "Runtime/Utilities/Report.h"

using PhysicsKit::Pose;

IMPLEMENT_ENGINE_CLASS(Collider, &Collider::InitializeClass)
REQUIRE_COMPONENT(Collider, Transform)

const MessageIdentifier kForceRecreateCollider("ForceRecreateCollider", kEngineMessage);

void Collider::InitializeClass() {
    AddMessageHandler<Collider, &Collider::OnTransformChanged>(kOnTransformChanged);
    AddMessageHandler<Collider, &Collider::OnLayersChanged>(kOnLayersChanged);
    AddMessageHandler<Collider, &Collider::Recreate>(kForceRecreateCollider);
}

template <class Context>
void Collider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Material, "m_Material", kMetaSetting);
    transfer.Transfer(m_IsTrigger, "m_IsTrigger", kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(Collider)

Collider::~Collider() = default;

void Collider::Withdraw() {
    Super::Withdraw();
    ReleaseShape();
}

Transform& Collider::GetTransform() const {
    return *FindSibling<Transform>(*this);
}

// ---- Creating and releasing the shape

void Collider::OnDataReady(DataReadyMode) {
    Recreate();
}

void Collider::Recreate() {
    // Only a damaged file has a game object without a transform.
    if (IsGameObjectActive() && FindSibling<Transform>(*this)) {
        CreateShape();
    } else {
        ReleaseShape();
    }
}

Rigidbody* Collider::FindAttachedRigidbody() const {
    const auto isUsable = [](const Rigidbody* body) {
        return body && body->IsGameObjectActive() && !body->IsReleasing();
    };
    for (const Transform* transform = &GetTransform(); transform; transform = transform->GetParent())
        if (Rigidbody* body = FindSibling<Rigidbody>(*transform); isUsable(body)) return body;
    return nullptr;
}

void Collider::CreateShape() {
    ReleaseShape();
    m_WantsShape = true;
    const std::optional<PhysicsKit::Geometry> geometry = MakeGeometry();
    if (!geometry) return;
    PhysicsKit::ShapeDescription description;
    description.geometry = *geometry;
    description.collider = this;
    description.layer = GetGameObject()->GetLayer();
    description.isTrigger = m_IsTrigger;
    if (const PhysicMaterial* material = m_Material) description.surface = material->GetSurface();

    if (Rigidbody* body = FindAttachedRigidbody()) {
        description.pose = GetPoseOn(*body);
        m_Shape = body->AddShape(description);
        return;
    }
    const Pose pose = GetWorldPose();
    if (!IsFinite(pose)) {
        ReportError(PhysicsKit::kNotFiniteError, this);
        return;
    }
    auto actor = std::make_unique<PhysicsKit::Actor>(pose);
    m_Shape = actor->AddShape(description);
    if (!m_Shape) return;
    m_FixedActor = std::move(actor);
    OnEventInterestChanged(GetGameObject()->GetEventInterestMask());
    m_FixedActor->EnterScene(GetPhysicsScene());
}

void Collider::ReleaseShape() {
    m_WantsShape = false;
    if (!m_Shape) return;
    if (m_FixedActor) {
        m_FixedActor.reset();
    } else {
        Rigidbody& body = *GetRigidbody();
        m_Shape->GetActor().RemoveShape(*m_Shape);
        // Only parts that were made on their body, and are destroyed or switched off there, leave its centre
        // of mass where it was.
        const bool takesMassAlong = m_FrameOfNewBody >= 0 || IsGameObjectActive();
        if (takesMassAlong && !m_IsTrigger) body.RedistributeMass();
    }
    m_Shape = nullptr;
}

void Collider::ChangeBody() {
    CreateShape();
    m_FrameOfNewBody = GetTimeManager().GetFrameCount();
}

Rigidbody* Collider::GetRigidbody() const {
    return m_Shape ? m_Shape->GetActor().GetRigidbody() : nullptr;
}

// ---- Following the transform

Pose Collider::GetWorldPose() const {
    const Transform& transform = GetTransform();
    const Pose placement = GetPlacement();
    return {transform.TransformPoint(placement.position), transform.GetRotation() * placement.rotation};
}

// Composes the local transforms instead of comparing two world poses: far from the origin, rounding would
// shift the shape whenever the body moves.
Pose Collider::GetPoseOn(const Rigidbody& body) const {
    const Transform* bodyTransform = FindSibling<Transform>(body);
    ORVEL_ASSERT(GetTransform().IsChildOf(bodyTransform));
    Pose pose = GetPlacement();
    for (const Transform* t = &GetTransform(); t && t != bodyTransform; t = t->GetParent()) {
        const Vector3f scaled = Scale(pose.position, t->GetLocalScale());
        pose.position = QuaternionRotateVector(t->GetLocalRotation(), scaled) + t->GetLocalPosition();
        pose.rotation = t->GetLocalRotation() * pose.rotation;
    }
    pose.position = bodyTransform->GetWorldScale().MultiplyVector3(pose.position);
    return pose;
}

void Collider::OnTransformChanged(TransformChange changes) {
    if (PhysicsMovesTransforms::IsActive()) return;
    // A change of parent may lead to another body or away from one. Its last notification has the scale bit
    // set; those before it already come from outside of the old body.
    const Rigidbody* body = GetRigidbody();
    const bool hasLeftBody = body && !GetTransform().IsChildOf(FindSibling<Transform>(*body));
    if (m_Shape && (hasLeftBody || (changes & kScaleChanged)) && FindAttachedRigidbody() != body)
        return ChangeBody();
    UpdatePose();
    if (m_Shape && (changes & kScaleChanged)) OnScaleChanged();
}

// A shape is refused for a size or pose that is not finite, and gets another try with every change.
void Collider::RetryMissingShape() {
    if (m_WantsShape) CreateShape();
}

void Collider::UpdatePose() {
    if (!m_Shape) return RetryMissingShape();
    const Rigidbody* body = GetRigidbody();
    const Pose pose = body ? GetPoseOn(*body) : GetWorldPose();
    if (!IsFinite(pose)) {
        ReportError(PhysicsKit::kNotFiniteError, this);
    } else if (!body) {
        m_FixedActor->SetPose(pose);
    } else if (!IsClose(pose, m_Shape->GetPose())) {
        m_Shape->SetPose(pose);
        RedistributeJoinedMass();
    }
}

void Collider::UpdateGeometry() {
    if (!m_Shape) return RetryMissingShape();
    const std::optional<PhysicsKit::Geometry> geometry = MakeGeometry();
    if (!geometry) return CreateShape();
    m_Shape->SetGeometry(*geometry);
    RedistributeJoinedMass();
}

// Scripts first set the parent, and then place, scale and set up what they have put on it.
void Collider::RedistributeJoinedMass() {
    Rigidbody* body = GetRigidbody();
    const bool hasJustJoined = m_FrameOfNewBody == GetTimeManager().GetFrameCount();
    if (body && hasJustJoined && !m_IsTrigger) body->RedistributeMass();
}

void Collider::OnLayersChanged() {
    if (m_Shape) m_Shape->SetLayer(GetGameObject()->GetLayer());
}

void Collider::OnEventInterestChanged(EventInterest mask) {
    // A rigid body subscribes its own actor.
    if (m_Shape && !GetRigidbody()) m_Shape->GetActor().SetContactEvents(GetContactEvents(mask));
}

// ---- Settings

AABB Collider::GetRenderedBounds(float fallbackExtent) const {
    AABB bounds;
    const GameObject* gameObject = GetGameObject();
    if (gameObject && GetGameObjectLocalAABB(*gameObject, bounds)) return bounds;
    return {{}, Vector3f::one * fallbackExtent};
}

void Collider::SetIsTrigger(bool isTrigger) {
    m_IsTrigger = isTrigger;
    if (m_Shape) m_Shape->SetTrigger(isTrigger);
    // A part that was made on its body leaves the centre of mass where it was.
    if (Rigidbody* body = GetRigidbody(); body && m_FrameOfNewBody >= 0) body->RedistributeMass();
    MarkChanged();
}

void Collider::SetSharedMaterial(PhysicMaterial* material) {
    m_Material = material;
    if (m_Shape) m_Shape->SetSurface(material ? material->GetSurface() : nullptr);
    MarkChanged();
}

PhysicMaterial* Collider::GetInstantiatedMaterial() {
    PhysicMaterial* shared = m_Material;
    PhysicMaterial* instance = ::GetInstantiatedMaterial(shared, *this);
    if (instance != shared) SetSharedMaterial(instance);
    return instance;
}

// ---- Queries

bool Collider::Raycast(const Ray& ray, float distance, RaycastHit& hit) const {
    PhysicsKit::RayHit found;
    if (!m_Shape || !GetPhysicsScene().RaycastShape(*m_Shape, ray, distance, found)) return false;
    hit = ConvertRaycastHit(found);
    return true;
}

AABB Collider::GetBounds() const {
    return m_Shape ? m_Shape->GetBounds() : AABB{GetTransform().GetPosition(), {}};
}

Vector3f Collider::ClosestPointOnBounds(const Vector3f& point) const {
    Vector3f closest;
    float squaredDistance = 0;
    AABB::SqrDistanceAndClosestPoint(point, GetBounds(), closest, squaredDistance);
    return closest;
}
