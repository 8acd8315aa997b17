#include "Runtime/Dynamics/Kit/Carrying.h"

#include <BulletCollision/BroadphaseCollision/btDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <unordered_set>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/Wheel.h"

namespace PhysicsKit {

// What moves faster than this many metres per second was put elsewhere, and leaves behind what it has
// touched.
constexpr float kFastestLift = 30;
// In seconds. Shorter frames allow no shorter displacements.
constexpr float kTypicalFrame = 1.0f / 30;
// A body stands on surfaces whose normals rise by at least this much, and is pushed by others.
constexpr float kSmallestSlope = 0.6f;
// In metres per second. A body that leaves a surface faster has bounced or jumped off.
constexpr float kFastestTouch = 0.5f;
// In metres.
constexpr float kTolerance = 1e-4f;

namespace {

struct Touch {
    const Actor* actor;
    Body* body;
    // Towards the body.
    Vector3f normal;
};

}  // namespace

// Sorted by actor.
static std::vector<Touch> FindTouches(btDispatcher& dispatcher, const std::vector<Wheel*>& wheels) {
    std::vector<Touch> touches;
    const auto add = [&](const Actor& actor, Actor& other, const Vector3f& normal) {
        if (!other.IsDynamic()) return;
        Body& body = static_cast<Body&>(other);
        if (Dot(body.GetVelocity(), normal) < kFastestTouch) touches.push_back({&actor, &body, normal});
    };
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        const btCollisionObject &a = *manifold.getBody0(), &b = *manifold.getBody1();
        if (manifold.getNumContacts() == 0 || !dispatcher.needsResponse(&a, &b)) continue;
        auto &first = *static_cast<Actor*>(a.getUserPointer()),
             &second = *static_cast<Actor*>(b.getUserPointer());
        const Vector3f normal = FromBullet(manifold.getContactPoint(0).m_normalWorldOnB);
        add(second, first, normal);
        add(first, second, -normal);
    }
    for (const Wheel* wheel : wheels)
        if (const WheelContact& ground = wheel->GetContact(); ground.shape)
            add(ground.shape->GetActor(), wheel->GetActor(), ground.normal);
    std::ranges::stable_sort(touches, {}, &Touch::actor);
    return touches;
}

void CarryBodies(IntrusiveList<Actor>& placed, btDispatcher& dispatcher, const std::vector<Wheel*>& wheels,
                 const Vector3f& gravity, float frameTime) {
    if (placed.IsEmpty()) return;
    const std::vector<Touch> touches = FindTouches(dispatcher, wheels);
    const Vector3f up = NormalizeVector3fSafe(-gravity);
    const float longest = kFastestLift * std::max(frameTime, kTypicalFrame);
    // On anything, and on something that stays where it is.
    std::unordered_set<const Body*> standing, held;
    for (const auto& [actor, body, normal] : touches) {
        if (Dot(normal, up) < kSmallestSlope) continue;
        standing.insert(body);
        if (!actor->IsDynamic() && !actor->IsPlaced()) held.insert(body);
    }

    struct Move {
        const Actor* actor;
        // Of a carried body.
        Vector3f displacement;
    };
    std::vector<Move> moves;
    for (const Actor& actor : placed) moves.push_back({&actor, {}});
    std::unordered_set<const Body*> carried;
    const auto carry = [&](Body& body, const Vector3f& displacement) {
        if (Magnitude(displacement) < kTolerance || !carried.insert(&body).second) return;
        body.Carry(displacement);
        moves.push_back({&body, displacement});
    };
    for (size_t i = 0; i < moves.size(); ++i) {
        const auto [actor, displacement] = moves[i];
        for (const auto& [_, body, normal] : std::ranges::equal_range(touches, actor, {}, &Touch::actor)) {
            const Vector3f center = body->GetPose().position;
            // A body that a script moves itself, such as a player on a lift, goes the rest of the way.
            const Vector3f own = body->GetDisplacement(center);
            const Vector3f rest = displacement + actor->GetDisplacement(center) - own;
            if (Magnitude(rest) > longest || (actor->IsDynamic() && body->IsPlaced())) continue;
            const float distance = Dot(rest, normal), slope = Dot(normal, up);
            const bool isRider = slope >= kSmallestSlope && !held.contains(body);
            if (isRider && !body->IsPlaced()) {
                carry(*body, rest);
            } else if (isRider || (slope > -kSmallestSlope && distance > 0)) {
                carry(*body, normal * distance);
            }
        }
        if (displacement == Vector3f::zero) continue;
        for (const Joint* joint : static_cast<const Body*>(actor)->GetJoints()) {
            Body* other = joint->GetEnd(joint->GetEnd(0).body == actor ? 1 : 0).body;
            if (!joint->IsBroken() && other && other->IsDynamic() && !standing.contains(other))
                carry(*other, displacement);
        }
    }
}

}  // namespace PhysicsKit
