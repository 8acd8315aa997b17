#include "Runtime/Dynamics/Kit/Contacts/SurfaceContact.h"

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// Below this sliding speed, in metres per second, static friction applies.
constexpr float kStickingSpeed = 0.05f;
// The same for what has just landed. Crates that a level puts on a ramp fall a centimetre at first, and would
// else slide off it although static friction holds them.
constexpr float kLandingSpeed = 0.4f;

// Values come unchecked from files and scripts; NaN becomes 0.
static float Limit(float value, float maximum) {
    return value > 0 ? std::min(value, maximum) : 0;
}

static float Combine(CombineMode modeA, CombineMode modeB, float a, float b) {
    switch (std::max(modeA, modeB)) {
        case kMinimum:
            return std::min(a, b);
        case kMultiply:
            return a * b;
        case kMaximum:
            return std::max(a, b);
        default:
            return (a + b) / 2;
    }
}

static btVector3 GetVelocity(const btCollisionObject& object, const btVector3& point) {
    const btRigidBody* body = btRigidBody::upcast(&object);
    return body ? body->getVelocityInLocalPoint(point - body->getCenterOfMassPosition()) : btVector3(0, 0, 0);
}

static bool IsSticking(const btManifoldPoint& point, const btCollisionObject& a, const btCollisionObject& b) {
    const btVector3 &normal = point.m_normalWorldOnB, &place = point.getPositionWorldOnB();
    const btVector3 slip = GetVelocity(a, place) - GetVelocity(b, place);
    const bool hasBorneWeight = point.m_appliedImpulse > 0;
    const float speed = hasBorneWeight ? kStickingSpeed : kLandingSpeed;
    return (slip - normal * slip.dot(normal)).length2() < speed * speed;
}

static bool HasSeparateStaticFriction(const Surface& surface) {
    return surface.staticFriction != surface.dynamicFriction ||
           surface.staticFriction2 != surface.dynamicFriction2;
}

struct Friction {
    float usual;
    // Along the surfaces' second direction, when they have one.
    float second;
    btVector3 secondDirection;
};

static Friction GetFriction(const Shape& a, const Surface& surfaceA, const Shape& b, const Surface& surfaceB,
                            const btVector3& normal, bool isSticking) {
    constexpr float kMaxFriction = 1000;
    const auto combine = [&](float frictionA, float frictionB) {
        return Limit(Combine(surfaceA.frictionCombine, surfaceB.frictionCombine, frictionA, frictionB),
                     kMaxFriction);
    };
    const auto getUsual = [&](const Surface& surface) {
        return isSticking ? surface.staticFriction : surface.dynamicFriction;
    };
    const auto getSecond = [&](const Surface& surface) {
        if (surface.direction2 == Vector3f::zero) return getUsual(surface);
        return isSticking ? surface.staticFriction2 : surface.dynamicFriction2;
    };
    Friction friction{combine(getUsual(surfaceA), getUsual(surfaceB)), 0, {0, 0, 0}};
    const bool isFromA = surfaceA.direction2 != Vector3f::zero;
    if (!isFromA && surfaceB.direction2 == Vector3f::zero) return friction;

    const Vector3f direction = QuaternionRotateVector((isFromA ? a : b).GetWorldPose().rotation,
                                                      (isFromA ? surfaceA : surfaceB).direction2);
    const btVector3 onSurface = ToBullet(direction) - normal * normal.dot(ToBullet(direction));
    // A direction along the normal has no tangential part.
    constexpr float kMinTangentLength = 0.01f;
    if (onSurface.length() < kMinTangentLength) return friction;
    friction.second = combine(getSecond(surfaceA), getSecond(surfaceB));
    friction.secondDirection = onSurface.normalized();
    return friction;
}

static void SetFriction(btManifoldPoint& point, const Friction& friction) {
    point.m_contactPointFlags &= ~BT_CONTACT_FLAG_LATERAL_FRICTION_INITIALIZED;
    point.m_combinedFriction = friction.usual;
    const float greater = std::max(friction.usual, friction.second);
    if (friction.secondDirection.isZero() || !(greater > 0)) return;
    // Bullet has one coefficient for both directions; shortening a direction vector lowers its friction.
    point.m_combinedFriction = greater;
    point.m_lateralFrictionDir1 = friction.secondDirection * (friction.second / greater);
    point.m_lateralFrictionDir2 =
        friction.secondDirection.cross(point.m_normalWorldOnB) * (friction.usual / greater);
    point.m_contactPointFlags |= BT_CONTACT_FLAG_LATERAL_FRICTION_INITIALIZED;
}

void ApplySurfaces(btManifoldPoint& point, const btPersistentManifold& manifold, Shape& a, Shape& b) {
    const Surface& common = a.GetActor().GetScene()->defaultSurface;
    const Surface& surfaceA = a.GetSurface() ? *a.GetSurface() : common;
    const Surface& surfaceB = b.GetSurface() ? *b.GetSurface() : common;
    const bool isSticking = (HasSeparateStaticFriction(surfaceA) || HasSeparateStaticFriction(surfaceB)) &&
                            IsSticking(point, *manifold.getBody0(), *manifold.getBody1());
    SetFriction(point, GetFriction(a, surfaceA, b, surfaceB, point.m_normalWorldOnB, isSticking));
    const float bounciness =
        Combine(surfaceA.bounceCombine, surfaceB.bounceCombine, surfaceA.bounciness, surfaceB.bounciness);
    point.m_combinedRestitution = Limit(bounciness, 1);
}

std::pair<Shape*, Shape*> GetContactShapes(const btPersistentManifold& manifold,
                                           const btManifoldPoint& point) {
    const auto getShape = [](const btCollisionObject& object, int index) {
        return static_cast<Actor*>(object.getUserPointer())->GetShapes()[static_cast<size_t>(index)].get();
    };
    return {getShape(*manifold.getBody0(), point.m_partId0), getShape(*manifold.getBody1(), point.m_partId1)};
}

}  // namespace PhysicsKit
