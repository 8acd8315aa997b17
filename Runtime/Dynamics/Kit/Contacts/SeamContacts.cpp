#include "Runtime/Dynamics/Kit/Contacts/SeamContacts.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btCollisionShape.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <ranges>
#include <vector>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/Solid.h"
#include "Runtime/Dynamics/Kit/Contacts/SurfaceContact.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// Surfaces that differ by no more than this many metres are flush.
constexpr float kFlushTolerance = 0.002f;
// How far on each side of a contact, in metres, a ray looks for an obstacle.
constexpr float kProbeReach = 0.02f;
constexpr float kSameNormalCosine = 0.9999f;

namespace {

// A manifold as seen from one of its bodies; the other object may be a part of the ground.
struct GroundManifold {
    const btCollisionObject* body;
    const btCollisionObject* ground;
    btPersistentManifold* manifold;
};

struct Touch {
    const btCollisionObject* ground;
    const Shape* shape;
    // On the ground's surface, and away from it.
    btVector3 point, normal;
    float distance;
    btPersistentManifold* manifold;
    int index;
    bool isRemoved = false;
};

}  // namespace

static std::vector<GroundManifold> FindGroundManifolds(std::span<btPersistentManifold* const> manifolds) {
    std::vector<GroundManifold> found;
    const auto add = [&](const btCollisionObject* body, const btCollisionObject* ground,
                         btPersistentManifold* manifold) {
        const bool mayHaveSeams =
            ground->isStaticOrKinematicObject() || ground->getCollisionShape()->isCompound();
        if (mayHaveSeams && body->isActive() && !body->isStaticOrKinematicObject())
            found.push_back({body, ground, manifold});
    };
    for (btPersistentManifold* manifold : manifolds) {
        add(manifold->getBody0(), manifold->getBody1(), manifold);
        add(manifold->getBody1(), manifold->getBody0(), manifold);
    }
    std::ranges::stable_sort(found, {}, [](const GroundManifold& m) { return m.body->getWorldArrayIndex(); });
    return found;
}

static void AddTouches(const GroundManifold& ground, std::vector<Touch>& touches) {
    const bool isFirst = ground.manifold->getBody0() == ground.ground;
    for (int i = 0; i < ground.manifold->getNumContacts(); ++i) {
        const btManifoldPoint& point = ground.manifold->getContactPoint(i);
        const auto [first, second] = GetContactShapes(*ground.manifold, point);
        touches.push_back({ground.ground, isFirst ? first : second,
                           isFirst ? point.getPositionWorldOnA() : point.getPositionWorldOnB(),
                           isFirst ? -point.m_normalWorldOnB : point.m_normalWorldOnB, point.getDistance(),
                           ground.manifold, i});
    }
}

// Finds out whether the touched shape rises above the surface at the place of the contact, and by which face.
static bool RisesAbove(const btVector3& surfacePoint, const btVector3& surfaceNormal, const Touch& touch,
                       btVector3& face) {
    const btVector3 outwards = touch.normal - surfaceNormal * surfaceNormal.dot(touch.normal);
    face = touch.normal;
    if (outwards.fuzzyZero()) return true;
    const btVector3 reach = outwards.normalized() * kProbeReach;
    const float height = surfaceNormal.dot(touch.point - surfacePoint);
    const btVector3 above = touch.point + surfaceNormal * (kFlushTolerance - height);
    const auto isBlocked = [&](const btVector3& offset) {
        const Ray ray{FromBullet(above + offset), FromBullet(-offset / kProbeReach)};
        RayHit hit;
        if (!touch.shape->GetActor().GetScene()->RaycastShape(*touch.shape, ray, 2 * kProbeReach, hit))
            return false;
        face = ToBullet(hit.normal);
        return true;
    };
    // A ray sees only the front of a mesh.
    return isBlocked(reach) || isBlocked(-reach);
}

// Turns a contact with the lower edge of a ramp to the ramp's face. The normal of the edge would throw up
// what rolls onto the ramp.
static void TurnToFace(const Touch& touch, const btVector3& face) {
    btManifoldPoint& point = touch.manifold->getContactPoint(touch.index);
    const auto [first, second] = GetContactShapes(*touch.manifold, point);
    const bool isGroundFirst = touch.shape == first;
    const Shape& shape = isGroundFirst ? *second : *first;
    if (!shape.GetBulletShape()->isConvex()) return;
    const PlacedSolid solid{static_cast<const Solid&>(*shape.GetBulletShape()),
                            ToBullet(shape.GetWorldPose())};
    const btVector3 onBody = solid.GetCorner(-face) - face * solid.solid.GetRadius();
    point.m_distance1 = face.dot(onBody - touch.point);
    const btVector3 onGround = onBody - face * point.m_distance1;
    point.m_normalWorldOnB = isGroundFirst ? -face : face;
    point.m_positionWorldOnA = isGroundFirst ? onGround : onBody;
    point.m_positionWorldOnB = isGroundFirst ? onBody : onGround;
}

// Whether the touched edge lies flush in the surface of the other contact, and does nothing. Where a ramp
// begins there, the contact stays, and is turned to the ramp's face.
static bool IsHiddenBy(const Touch& touch, const Touch& surface) {
    const bool mayBeFlush = touch.ground == surface.ground || (touch.ground->isStaticOrKinematicObject() &&
                                                               surface.ground->isStaticOrKinematicObject());
    const bool isOneSolid = touch.shape == surface.shape && touch.shape->GetBulletShape()->isConvex();
    if (!mayBeFlush || isOneSolid || touch.normal.dot(surface.normal) >= kSameNormalCosine) return false;
    const float height = surface.normal.dot(touch.point - surface.point);
    // The body is this deep in the surface, and may be somewhat deeper at the edge.
    const float depth = 2 * std::max(-surface.distance, 0.0f);
    if (height > kFlushTolerance || height < -depth - kFlushTolerance) return false;
    btVector3 face;
    if (!RisesAbove(surface.point, surface.normal, touch, face)) return true;
    if (face.dot(surface.normal) > touch.normal.dot(surface.normal)) TurnToFace(touch, face);
    return false;
}

static void RemoveHiddenTouches(std::vector<Touch>& touches) {
    // The deepest contacts are those with the surfaces, and stay.
    std::vector<Touch*> byDepth;
    for (Touch& touch : touches) byDepth.push_back(&touch);
    std::ranges::stable_sort(byDepth, std::greater(), &Touch::distance);
    for (Touch* touch : byDepth)
        touch->isRemoved = std::ranges::any_of(touches, [&](const Touch& other) {
            return &other != touch && !other.isRemoved && IsHiddenBy(*touch, other);
        });
    // Backwards, for a manifold fills the gap with its last point.
    for (const Touch& touch : touches | std::views::reverse)
        if (touch.isRemoved) touch.manifold->removeContactPoint(touch.index);
}

void RemoveSeamContacts(std::span<btPersistentManifold* const> allManifolds) {
    const std::vector<GroundManifold> manifolds = FindGroundManifolds(allManifolds);
    std::vector<Touch> touches;
    for (size_t begin = 0, end = 0; begin < manifolds.size(); begin = end) {
        touches.clear();
        for (; end < manifolds.size() && manifolds[end].body == manifolds[begin].body; ++end)
            AddTouches(manifolds[end], touches);
        if (end - begin > 1) RemoveHiddenTouches(touches);
    }
}

}  // namespace PhysicsKit
