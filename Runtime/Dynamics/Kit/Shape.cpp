#include "Runtime/Dynamics/Kit/Shape.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/Contacts/Solid.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Wheel.h"
#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

template <class... Functions>
struct Overload : Functions... {
    using Functions::operator()...;
};
template <class... Functions>
Overload(Functions...) -> Overload<Functions...>;

static uint32_t s_LastShapeNumber = 0;

bool IsUsable(const Geometry& geometry) {
    const auto isLength = [](float length) { return length >= 0 && std::isfinite(length); };
    return std::visit(Overload{[&](const BoxGeometry& box) {
                                   return isLength(box.halfExtents.x) && isLength(box.halfExtents.y) &&
                                          isLength(box.halfExtents.z);
                               },
                               [&](const SphereGeometry& sphere) { return isLength(sphere.radius); },
                               [&](const CapsuleGeometry& capsule) {
                                   return isLength(capsule.radius) && isLength(capsule.height);
                               },
                               [&](const MeshGeometry& mesh) { return mesh.mesh != nullptr; },
                               [&](const HeightFieldGeometry& ground) { return ground.field != nullptr; },
                               [&](const WheelGeometry& wheel) { return isLength(wheel.radius); }},
                      geometry);
}

// A box that is fitted to a flat mesh has no thickness, but lands and turns like any card.
static Vector3f GetSolidExtents(const BoxGeometry& box) {
    constexpr float kThinnest = 1e-5f;  // as a share of the longest side
    const auto [x, y, z] = box.halfExtents;
    // A line has neither volume nor mass.
    if (std::max({x * y, y * z, z * x}) == 0) return box.halfExtents;
    const float longest = std::max({x, y, z});
    return Vector3f::Max(box.halfExtents, Vector3f::one * (longest * kThinnest));
}

static std::unique_ptr<btCollisionShape> MakeBulletShapeOf(const Geometry& geometry) {
    using Result = std::unique_ptr<btCollisionShape>;
    return std::visit(Overload{[](const BoxGeometry& box) -> Result {
                                   return std::make_unique<Solid>(Solid::MakeBox(GetSolidExtents(box)));
                               },
                               [](const SphereGeometry& sphere) -> Result {
                                   return std::make_unique<Solid>(Solid::MakeLine(0), sphere.radius);
                               },
                               [](const CapsuleGeometry& capsule) -> Result {
                                   return std::make_unique<Solid>(Solid::MakeLine(capsule.height),
                                                                  capsule.radius);
                               },
                               [](const MeshGeometry& mesh) { return mesh.mesh->MakeShape(); },
                               [](const HeightFieldGeometry& ground) { return ground.field->MakeShape(); },
                               [](const WheelGeometry&) -> Result { return nullptr; }},
                      geometry);
}

static AABB GetBoundsAt(const btCollisionShape& shape, const btTransform& pose) {
    btVector3 min, max;
    shape.getAabb(pose, min, max);
    const Vector3f margin = Vector3f::one * (shape.isConvex() ? kContactReach : 0);
    return {FromBullet((min + max) * 0.5f), FromBullet((max - min) * 0.5f) - margin};
}

Shape::Shape(Actor& actor, const ShapeDescription& description)
    : m_Actor(actor), m_Description(description), m_Number(++s_LastShapeNumber) {
    if (std::holds_alternative<WheelGeometry>(description.geometry)) m_Wheel = std::make_unique<Wheel>(*this);
    MakeBulletShape();
}

Shape::~Shape() {
    // The actor's list of shapes is being changed and must not be read; an ignored pair has no contacts to
    // drop.
    for (Shape* other : m_Ignored) std::erase(other->m_Ignored, this);
}

void Shape::MakeBulletShape() {
    ORVEL_ASSERT(!m_Actor.IsInWorld());
    m_BulletShape = MakeBulletShapeOf(m_Description.geometry);
    m_TriggerObject.reset();
    if (!m_BulletShape) return;
    m_BulletShape->setUserPointer(this);
    const AABB bounds = GetBoundsAt(*m_BulletShape, btTransform::getIdentity());
    m_Center = bounds.m_Center;
    m_InnerRadius = std::min({bounds.m_Extent.x, bounds.m_Extent.y, bounds.m_Extent.z});
    if (!m_Description.isTrigger) return;
    m_TriggerObject = std::make_unique<btCollisionObject>();
    m_TriggerObject->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT |
                                       btCollisionObject::CF_NO_CONTACT_RESPONSE);
    m_TriggerObject->setUserPointer(&m_Actor);
    m_TriggerObject->setCollisionShape(m_BulletShape.get());
}

void Shape::SetGeometry(const Geometry& geometry) {
    if (!IsUsable(geometry)) return;
    if (m_Wheel) {
        m_Description.geometry = geometry;
        return;
    }
    m_Actor.ChangeShape(*this, [&] {
        m_Description.geometry = geometry;
        MakeBulletShape();
    });
}

void Shape::SetPose(const Pose& pose) {
    if (!IsFinite(pose) || pose == m_Description.pose) return;
    m_Actor.ChangeShape(*this, [&] { m_Description.pose = pose; });
}

void Shape::SetTrigger(bool isTrigger) {
    if (isTrigger == m_Description.isTrigger) return;
    m_Actor.ChangeShape(*this, [&] {
        m_Description.isTrigger = isTrigger;
        MakeBulletShape();
    });
}

void Shape::SetLayer(uint32_t layer) {
    if (layer == m_Description.layer) return;
    const bool changesCollisions =
        layer == kLayerWithoutInnerCollisions || m_Description.layer == kLayerWithoutInnerCollisions;
    m_Description.layer = layer;
    if (changesCollisions) m_Actor.DropContacts();
}

Pose Shape::GetWorldPose() const {
    return m_Actor.GetPose() * m_Description.pose;
}

// What sleeps on a slope begins to slide when that turns to ice.
void Shape::SetSurface(std::shared_ptr<const Surface> surface) {
    if (surface == m_Description.surface) return;
    m_Description.surface = std::move(surface);
    if (Scene* scene = m_Actor.GetScene()) scene->WakeAround(m_Actor.GetObject());
}

AABB Shape::GetBounds() const {
    const Pose pose = GetWorldPose();
    if (const WheelGeometry* wheel = std::get_if<WheelGeometry>(&m_Description.geometry))
        return {pose.position, Vector3f::one * wheel->radius};
    return GetBoundsAt(*m_BulletShape, ToBullet(pose));
}

VolumeMoments Shape::GetMoments() const {
    return std::visit(
        Overload{
            [](const BoxGeometry& box) { return GetBoxMoments(GetSolidExtents(box)); },
            [](const SphereGeometry& sphere) { return GetCapsuleMoments(sphere.radius, 0); },
            [](const CapsuleGeometry& capsule) { return GetCapsuleMoments(capsule.radius, capsule.height); },
            [](const MeshGeometry& mesh) { return mesh.mesh->GetMoments(); },
            [](const HeightFieldGeometry& ground) { return ground.field->GetMoments(); },
            [](const WheelGeometry&) { return VolumeMoments(); }},
        m_Description.geometry);
}

void Shape::SetIgnoresCollision(Shape& a, Shape& b, bool ignores) {
    const bool isIgnored = std::find(a.m_Ignored.begin(), a.m_Ignored.end(), &b) != a.m_Ignored.end();
    if (&a == &b || ignores == isIgnored) return;
    if (ignores) {
        a.m_Ignored.push_back(&b);
        b.m_Ignored.push_back(&a);
    } else {
        std::erase(a.m_Ignored, &b);
        std::erase(b.m_Ignored, &a);
    }
    // Existing contacts would keep pushing. One side is enough, and a floor has far more of them than a body.
    (a.m_Actor.IsDynamic() ? a : b).m_Actor.DropContacts();
    // A sleeping body may have lost its support.
    for (const Shape* shape : {&a, &b})
        if (Body* body = dynamic_cast<Body*>(&shape->m_Actor)) body->WakeUnlessPinned();
}

bool Shape::MayCollide(const Shape& a, const Shape& b) {
    if (a.GetLayer() == kLayerWithoutInnerCollisions && b.GetLayer() == kLayerWithoutInnerCollisions)
        return false;
    return a.m_Ignored.empty() || std::find(a.m_Ignored.begin(), a.m_Ignored.end(), &b) == a.m_Ignored.end();
}

}  // namespace PhysicsKit
