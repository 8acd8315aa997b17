#include "Runtime/Dynamics/Kit/Actor.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btCompoundShape.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/Broadphase.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Utilities/Assert.h"
#include "Runtime/Utilities/Report.h"

namespace PhysicsKit {

static uint32_t s_LastActorNumber = 0;

Actor::Actor(std::unique_ptr<btCollisionObject> object, const Pose& frame)
    : m_Number(++s_LastActorNumber), m_Frame(frame), m_Object(std::move(object)) {
    m_Object->setUserPointer(this);
}

Actor::Actor(const Pose& pose) : Actor(std::make_unique<btCollisionObject>(), Pose()) {
    m_Object->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT);
    m_Object->forceActivationState(ISLAND_SLEEPING);
    Actor::SetPose(pose);
}

Actor::~Actor() {
    Actor::LeaveScene();
}

void Actor::EnterScene(Scene& scene) {
    if (m_Scene == &scene) return;
    LeaveScene();
    m_Scene = &scene;
    m_FirstStep = scene.GetStepCount();
    scene.AddActor(*this);
    RequestEnterWorld();
}

void Actor::LeaveScene() {
    if (!m_Scene) return;
    LeaveWorld();
    m_Scene->RemoveActor(*this);
    m_Scene = nullptr;
}

Shape* Actor::AddShape(const ShapeDescription& description) {
    if (!IsFinite(description.pose) || !IsUsable(description.geometry)) {
        ReportError(kNotFiniteError);
        return nullptr;
    }
    ChangeOutsideOfWorld([&] { m_Shapes.push_back(std::make_unique<Shape>(*this, description)); });
    if (m_Scene) m_Scene->RegisterShape(*m_Shapes.back());
    return m_Shapes.back().get();
}

void Actor::RemoveShape(Shape& shape) {
    const auto position = std::ranges::find(m_Shapes, &shape, &std::unique_ptr<Shape>::get);
    ORVEL_ASSERT(position != m_Shapes.end());
    if (m_Scene) m_Scene->ForgetShape(shape);
    ChangeShape(shape, [&] { m_Shapes.erase(position); });
}

Pose Actor::GetPose() const {
    const Pose pose = FromBullet(m_Object->getWorldTransform());
    return m_Frame == Pose() ? pose : pose * Inverse(m_Frame);
}

void Actor::SetPose(const Pose& pose) {
    if (!IsFinite(pose)) {
        ReportError(kNotFiniteError);
        return;
    }
    BeginDisplacement();
    // Wakes the bodies at both the old and the new position.
    if (m_Scene) m_Scene->WakeAround(*m_Object);
    m_Object->setWorldTransform(ToBullet(pose * m_Frame));
    m_Object->setInterpolationWorldTransform(m_Object->getWorldTransform());
    if (IsNew()) m_PoseInLastStep = pose;
    if (!IsInWorld()) return;
    m_Scene->UpdateBounds(*m_Object);
    m_Scene->WakeAround(*m_Object);
    PlaceTriggers();
}

void Actor::BeginDisplacement() {
    if (!m_Scene || m_PlacedNode.IsLinked()) return;
    m_PoseInLastStep = GetPose();
    m_Scene->AddPlacedActor(*this);
}

Vector3f Actor::GetDisplacement(const Vector3f& point) const {
    if (!IsPlaced()) return {};
    return GetPose().TransformPoint(m_PoseInLastStep.InverseTransformPoint(point)) - point;
}

Quaternionf Actor::GetTurn() const {
    if (!IsPlaced()) return Quaternionf::identity;
    return GetPose().rotation * QuaternionInverse(m_PoseInLastStep.rotation);
}

const Actor* Actor::GetParent() const {
    return m_Scene ? m_Scene->findParent(*this) : nullptr;
}

void Actor::SetFrame(const Pose& frame) {
    if (frame == m_Frame) return;
    ChangeOutsideOfWorld([&] {
        const Pose pose = GetPose();
        m_Frame = frame;
        m_Object->setWorldTransform(ToBullet(pose * m_Frame));
        m_Object->setInterpolationWorldTransform(m_Object->getWorldTransform());
    });
}

void Actor::SetDetectsCollisions(bool detectsCollisions) {
    if (detectsCollisions == m_DetectsCollisions) return;
    ChangeOutsideOfWorld([&] { m_DetectsCollisions = detectsCollisions; });
}

void Actor::ChangeOutsideOfWorld(const std::function<void()>& change) {
    LeaveWorld();
    change();
    if (m_Scene) RequestEnterWorld();
}

void Actor::ChangeShape(const Shape& shape, const std::function<void()>& change) {
    ORVEL_ASSERT(&shape.GetActor() == this);
    OnShapeChanging(shape);
    ChangeOutsideOfWorld(change);
}

bool Actor::IsNew() const {
    return m_Scene && m_FirstStep == m_Scene->GetStepCount();
}

bool Actor::IsInWorld() const {
    return m_Object->getBroadphaseHandle() != nullptr;
}

void Actor::RequestEnterWorld() {
    // A fixed actor wakes its neighbours as it enters. Later, that would undo a Sleep() called in between.
    if (GetMotion() == kFixed) {
        EnterWorld();
    } else {
        m_Scene->AddPendingActor(*this);
    }
}

void Actor::DropContacts() {
    if (!IsInWorld()) return;
    m_Scene->DropContacts(*m_Object);
    for (const std::unique_ptr<Shape>& shape : m_Shapes)
        if (shape->m_TriggerObject) m_Scene->DropContacts(*shape->m_TriggerObject);
}

void Actor::UpdateCollisionShape() {
    std::vector<const Shape*> solids;
    int index = 0;
    for (const std::unique_ptr<Shape>& shape : m_Shapes) {
        shape->m_IndexInActor = index++;
        if (shape->m_BulletShape && !shape->IsTrigger()) solids.push_back(shape.get());
    }
    // Most actors have one shape, and collide much faster without a compound around it.
    if (solids.size() == 1 && solids[0]->GetPose() == m_Frame) {
        m_Object->setCollisionShape(solids[0]->m_BulletShape.get());
        return;
    }
    auto compound = std::make_unique<btCompoundShape>(true, static_cast<int>(solids.size()));
    const Pose toFrame = Inverse(m_Frame);
    for (const Shape* solid : solids)
        compound->addChildShape(ToBullet(toFrame * solid->GetPose()), solid->m_BulletShape.get());
    m_Object->setCollisionShape(compound.get());
    m_Compound = std::move(compound);
}

void Actor::EnterWorld() {
    ORVEL_ASSERT(m_Scene && !IsInWorld());
    m_PendingNode.Unlink();
    UpdateCollisionShape();

    // Fixed actors meet only moving ones; a kinematic actor is stopped by nothing, but seen by triggers.
    constexpr CollisionGroup kSolidGroups[] = {kFixedSolid, kKinematicSolid, kDynamicSolid};
    constexpr int kSolidMasks[] = {kDynamicSolid | kMovingTrigger,
                                   kDynamicSolid | kFixedTrigger | kMovingTrigger, kAllGroups};
    const Motion motion = GetMotion();
    const bool hasSolids = !m_Compound || m_Compound->getNumChildShapes() > 0;
    m_Scene->AddObject(*m_Object, kSolidGroups[motion],
                       m_DetectsCollisions && hasSolids ? kSolidMasks[motion] : 0);
    if (motion == kFixed) m_Scene->WakeAround(*m_Object);

    PlaceTriggers();
    const CollisionGroup triggerGroup = motion == kFixed ? kFixedTrigger : kMovingTrigger;
    const int triggerMask = motion == kFixed ? kMovingGroups : kAllGroups;
    for (const std::unique_ptr<Shape>& shape : m_Shapes)
        if (shape->m_TriggerObject)
            m_Scene->AddObject(*shape->m_TriggerObject, triggerGroup, m_DetectsCollisions ? triggerMask : 0);
}

void Actor::LeaveWorld() {
    if (!IsInWorld()) return;
    m_Scene->WakeAround(*m_Object);
    m_Scene->RemoveObject(*m_Object);
    for (const std::unique_ptr<Shape>& shape : m_Shapes)
        if (shape->m_TriggerObject) m_Scene->RemoveObject(*shape->m_TriggerObject);
    m_Object->setCollisionShape(nullptr);
    m_Compound.reset();
}

void Actor::PlaceTriggers() {
    for (const std::unique_ptr<Shape>& shape : m_Shapes) {
        if (!shape->m_TriggerObject) continue;
        shape->m_TriggerObject->setWorldTransform(ToBullet(shape->GetWorldPose()));
        if (m_Scene) m_Scene->UpdateBounds(*shape->m_TriggerObject);
    }
}

}  // namespace PhysicsKit
